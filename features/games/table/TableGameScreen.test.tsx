/*
 * The whole screen of a table game is mounted here over a real pair state, and the tests press its
 * buttons as a person would. Starting states come from the reducer, so they have the shape that
 * the store itself produces. After mounting, `app.partner` plays the other phone, `app.state()`
 * gives the state as it is now, and `app.actions` lists what the screen has dispatched. Many tests
 * check that last list, since opening a screen may act or must not act, depending on the game.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { AccessibilityInfo } from 'react-native';
import type { TableGame, TicTacToeGame } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';
import { RUBY_VERSION } from '@/domain/rewards/rubies';
import { mountScreen } from '@/host/testing/mountScreen';
import { notifications } from '@/platform/notifications/notifications';
import { coveringWindows } from '@/platform/views/coveringWindows';
import type { ActionOf } from '@/store/actions';
import { GAME_INVITATION_TTL } from '@/store/games/gameInvitations';
import { moveReference } from '@/store/games/tableGameRules';
import { reducer } from '@/store/reducer';
import { pairState } from '@/store/testing/pairState';
import { TableGameScreen } from './TableGameScreen';

const adults = pairState({ profileAges: { me: 'adult', partner: 'adult' } });
const button = (name: string | RegExp) => screen.getByRole('button', { name });
const press = (name: string | RegExp) => fireEvent.press(button(name));
/**
 * The cast hides that the list may be empty, so this is only for states that already hold a game.
 * It takes the first one, whatever its id.
 */
const theGame = (state: PairState) => state.tableGames[0] as TableGame;

/** Олег has started a game for two phones, and this is Аня's. */
function invited(start: Partial<ActionOf<'TABLE_GAME_START'>> = {}): PairState {
  const game = {
    id: 'game',
    gameId: 'tic-tac-toe',
    mode: 'two-devices',
    adultConsent: true,
    ...start,
  } as const;
  // The game is started with the partner as the active person, which makes them its owner, and the
  // state is then handed to this person. `game` is spread after `now`, so a test can pass an
  // earlier time and get an older invitation.
  const state = reducer(
    { ...adults, activePerson: 'partner' },
    { type: 'TABLE_GAME_START', now: Date.now(), ...game },
  );
  return { ...state, activePerson: 'me' };
}

/** The two have played to a draw. */
function drawn(fields?: Partial<TableGame>): PairState {
  const state = invited();
  const game = theGame(state);
  // Only the result is set, and the board stays empty. That is enough for tests about what follows
  // a match, but not for any that look at the cells.
  const tic: TicTacToeGame = { ...(game.tic as TicTacToeGame), result: 'draw' };
  const over: TableGame = { ...game, status: 'playing', participants: ['me', 'partner'], tic, ...fields };
  return { ...state, tableGames: [over] };
}

async function open(state: PairState, reducedMotion = true) {
  const onClose = jest.fn();
  // The session id is the one that `invited` gives its game by default. A test that starts a game
  // under another id can't use this helper.
  const shown = <TableGameScreen id={theGame(state).gameId} sessionId="game" onClose={onClose} />;
  return { ...(await mountScreen(shown, { state, reducedMotion })), onClose };
}

test('an invitation is joined once by opening it, and the match is played to a win', async () => {
  // Motion is on here, unlike the default of the helper. The last lines need it, because the
  // written result then appears later than the spoken one.
  const app = await open(invited(), false);
  // The first number is a label, counted from 1, and the second an index, counted from 0. This
  // person takes cells 1 and 2 while the partner takes 4 and 5, so cell 3 completes the top row.
  for (const [own, other] of [
    [1, 3],
    [2, 4],
  ] as const) {
    press(`Клетка ${own} · пусто`);
    // Cell 9 stays empty for the whole match, so it is disabled here only because it is the
    // partner's turn.
    expect(button('Клетка 9 · пусто')).toBeDisabled();
    // The reference is made from the state after this person's move. One made before the loop
    // would describe an earlier moment of the match.
    app.partner({ type: 'TABLE_GAME_MOVE', ...moveReference(theGame(app.state())), index: other });
    expect(AccessibilityInfo.announceForAccessibility).toHaveBeenLastCalledWith(`Олег: клетка ${other + 1}`);
  }
  press('Клетка 3 · пусто');
  expect(AccessibilityInfo.announceForAccessibility).toHaveBeenLastCalledWith('Победа – Аня');
  expect(screen.getByLabelText('Клетка 3 · X')).toBeOnTheScreen();
  // The win has been announced, but its text isn't on the screen yet. `findByText` then waits for
  // it to come.
  expect(screen.queryByText('Победа – Аня')).toBeNull();
  await screen.findByText('Победа – Аня');
  // Nobody has pressed a button to join. The count also shows that the many renders during the
  // match haven't sent the action again.
  expect(app.actions.filter(({ type }) => type === 'TABLE_GAME_JOIN')).toHaveLength(1);
});

test.each([
  ['the match', 'me'],
  ['an invitation that the partner has not opened yet', 'partner'],
] as const)('whoever reads a message meanwhile comes back to %s', async (_name, activePerson) => {
  // With the partner as the active person, the same game is seen by its sender. Both sides must
  // leave exactly one way back when the windows are put away.
  await open({ ...invited(), activePerson });
  const ways = await act(async () => coveringWindows.putAway(true));
  expect(ways).toHaveLength(1);
});

test.each([
  [5, false],
  [0, true],
])('whether a match that earned %s rubies says that they come once a day', async (earned, says) => {
  // The count of rewards is the same in both rows, so only the rubies earned in this match decide
  // whether the note appears: 5 hide it and 0 show it.
  await open({ ...drawn({ awardedPoints: { me: earned } }), rewardCounts: { [RUBY_VERSION]: 1 } });
  expect(screen.queryByText('Рубины за игры приходят раз в день.') !== null).toBe(says);
});

test('the next match begins, and what somebody writes about the last one stays', async () => {
  // This person has already asked for a rematch, so the partner's request below is the second one
  // and starts round 1 at once, while the form is still open.
  const app = await open(drawn({ rematchBy: ['me'] }));
  await act(async () => press('Сохранить в моменты'));
  fireEvent.changeText(screen.getByLabelText('Твой ответ о моменте'), 'Ничья в темноте');
  app.partner({ type: 'TABLE_GAME_REMATCH', ...moveReference(theGame(app.state())) });
  expect(theGame(app.state()).round).toBe(1);
  await act(async () => press('Сохранить'));
  expect(app.state().savedMoments).toMatchObject([{ answers: { me: 'Ничья в темноте' } }]);
});

test('whoever leaves the result can still be asked for another match, unless they end the game', async () => {
  const app = await open(drawn());
  press('Закрыть');
  // Closing reports to the caller and dispatches nothing, so the partner can still ask. `onClose`
  // is a mock that doesn't unmount the screen, which is why the next button can still be pressed.
  expect([app.actions, app.onClose.mock.calls.length]).toEqual([[], 1]);
  press('Закончить игру');
  expect(theGame(app.state()).status).toBe('closed');
});

test('the result says that the partner wants another match, until they have left', async () => {
  const app = await open(drawn());
  app.partner({ type: 'TABLE_GAME_REMATCH', ...moveReference(theGame(app.state())) });
  expect(screen.getByText('Олег хочет ещё партию.')).toBeOnTheScreen();
  expect(button('Ещё партию')).toBeEnabled();
  // When the partner leaves, the old game can't go on. The button therefore changes from another
  // match to a new invitation.
  app.partner({ type: 'TABLE_GAME_CLOSE', id: 'game', discard: true });
  expect(screen.queryByText('Олег хочет ещё партию.')).toBeNull();
  expect(button('Пригласить снова')).toBeEnabled();
});

test('an expired invitation is not joined, and giving up the new one closes the screen', async () => {
  // The invitation was sent exactly one full lifetime ago, so this also fixes the boundary: at
  // that age it already counts as expired.
  const app = await open(invited({ now: Date.now() - GAME_INVITATION_TTL }));
  press('Пригласить снова');
  await screen.findByText('Сыграем на желание?');
  press('Закрыть');
  // Neither the old invitation nor the question about a wager has sent anything, so giving up at
  // this point leaves the partner's side as it was.
  expect(app.actions).toEqual([]);
  expect(app.onClose).toHaveBeenCalledTimes(1);
});

test.each([
  ['chooses the game', undefined],
  ['opens the invitation', 'game'],
])('whoever %s is asked before they play for a wish of the partner', async (_way, sessionId) => {
  const wager = 'Кто проиграл(а), варит какао';
  const state = invited({ wager });
  const shown = <TableGameScreen id="tic-tac-toe" sessionId={sessionId} onClose={() => {}} />;
  const app = await mountScreen(shown, { state, reducedMotion: true });
  // Without a session the screen begins with the rules, and the person first has to choose two
  // phones. With one it goes straight to the invitation.
  if (!sessionId) press('Играть с двух устройств');
  expect(screen.getByText(`На желание: ${wager}`, { exact: false })).toBeOnTheScreen();
  // An invitation without a wager is joined as soon as it is opened. This one has a wager, so
  // nothing may be sent before the person agrees to it.
  expect(app.actions).toEqual([]);
  press('Присоединиться');
  expect(theGame(app.state()).status).toBe('playing');
  expect(button('Клетка 1 · пусто')).toBeEnabled();
  expect(screen.getByText(wager)).toBeOnTheScreen();
});

test.each([
  ['Завтрак в постель', 'Чай'],
  ['Чай', 'Чай'],
  [undefined, undefined],
  [undefined, 'Чай'],
])('the partner invites anew for %j, and not to another match for %j', async (wager, before) => {
  // This person waits for a rematch with the wager `before`, but the partner starts a new game
  // instead. Even when both wagers are the same, as in the second row, the person is asked again.
  // Without a wager in the new game they play at once, even if the last match had one.
  const app = await open(drawn({ wager: before, rematchBy: ['me'] }));
  const anew = { id: 'new', gameId: 'tic-tac-toe', mode: 'two-devices', wager } as const;
  app.partner({ type: 'TABLE_GAME_START', ...anew });
  expect(screen.queryByText(/Твоё желание/)).toBeNull();
  if (wager) {
    // The `$` requires the text to end with the wager, so a remark about this person's own wish
    // after it would fail the test.
    expect(screen.getByText(new RegExp(`На желание: ${wager}$`))).toBeOnTheScreen();
    press('Присоединиться');
  }
  expect(button('Клетка 1 · пусто')).toBeEnabled();
});

test('whoever has written a wish reads that the invitation that has come meanwhile is without it', async () => {
  const app = await mountScreen(<TableGameScreen id="tic-tac-toe" onClose={() => {}} />, {
    state: adults,
    reducedMotion: true,
  });
  press('Играть с двух устройств');
  fireEvent.changeText(screen.getByLabelText('Что выполнит проигравший?'), 'Кофе');
  // The order matters: the partner's game arrives after the wish is typed and before the start is
  // pressed. The press then leads to that invitation, and the typed wish is named as not being in
  // the game.
  app.partner({ type: 'TABLE_GAME_START', id: 'game', gameId: 'tic-tac-toe', mode: 'two-devices' });
  press('Начать игру');
  expect(screen.getByText(/Твоё желание «Кофе» не в игре/)).toBeOnTheScreen();
  press('Присоединиться');
  expect(theGame(app.state()).status).toBe('playing');
});

test('whoever has the match open is not called to it', async () => {
  const holdBack = jest.spyOn(notifications, 'holdBack');
  await open(invited());
  // The screen passes a function that tells whether a notification is about what is already seen.
  // The last call counts, since the screen may have passed others before.
  const isSeen = holdBack.mock.lastCall?.[0];
  const held = ['game', 'another'].map((id) =>
    isSeen?.({ identifier: 'push', content: { data: { targetId: `table-game:${id}` } } }),
  );
  expect(held).toEqual([true, false]);
});

test.each([
  ['still gets there in time', 0, /^Отправится, если связь появится до \d\d:\d\d\.$/],
  ['has run out', GAME_INVITATION_TTL, 'Можно отправить новое приглашение.'],
])('without a connection an invitation says whether it %s, and no game goes on', async (_, ago, says) => {
  // The active person is the sender here. The game is in their state but not in `confirmedState`,
  // and its start is still among the unsent items, so the partner can't have received it.
  const state: PairState = { ...invited({ now: Date.now() - ago }), activePerson: 'partner' };
  const action = {
    type: 'TABLE_GAME_START',
    id: 'game',
    gameId: 'tic-tac-toe',
    mode: 'two-devices',
  } as const;
  const status = { phase: 'offline', pending: 1 } as const;
  await mountScreen(<TableGameScreen id="tic-tac-toe" sessionId="game" onClose={() => {}} />, {
    state,
    reducedMotion: true,
    sync: { confirmedState: adults, items: [{ id: '1', action }], status },
  });
  expect(screen.getByText(says)).toBeOnTheScreen();
  expect(screen.queryByText(/Игра продолжится/)).toBeNull();
});

test('an invitation that was withdrawn leads to a new one', async () => {
  const withdrawn = invited();
  // The status is set by hand and not by an action. `invited` builds a new state at each call, so
  // changing this one doesn't reach other tests.
  withdrawn.tableGames = withdrawn.tableGames.map((game) => ({ ...game, status: 'closed' }));
  await open(withdrawn);
  expect(screen.getByText('Приглашение отозвано')).toBeOnTheScreen();
  press('Пригласить снова');
  await screen.findByText('Сыграем на желание?');
});

test('a stored game of truth or dare wants a written truth', async () => {
  const app = await open(invited({ gameId: 'truth-or-dare' }));
  press('Присоединиться');
  expect(screen.getByText('Партнёр выбирает карточку.')).toBeOnTheScreen();
  // The partner draws a card and skips it, which passes the turn to this person. Without both
  // actions the button for a truth couldn't be used yet.
  app.partner({ type: 'TABLE_GAME_DRAW', ...moveReference(theGame(app.state())), kind: 'dare' });
  app.partner({ type: 'TABLE_GAME_NEXT', ...moveReference(theGame(app.state())), skip: true });
  expect(screen.getByText('Пропущено')).toBeOnTheScreen();

  press('Правда');
  // Spaces alone don't count as an answer. Around a real one they are cut off, so " Да " is stored
  // as "Да".
  fireEvent.changeText(screen.getByLabelText('Твой ответ'), '  ');
  expect(button('Ответить')).toBeDisabled();
  fireEvent.changeText(screen.getByLabelText('Твой ответ'), ' Да ');
  await act(async () => press('Ответить'));
  expect(theGame(app.state()).truth?.history.at(-1)).toMatchObject({ by: 'me', answer: 'Да' });
});

test('an invitation without a limit can be declined', async () => {
  const app = await open(invited({ gameId: 'truth-or-dare' }));
  press('Не сейчас');
  expect(screen.getByText('В другой раз.')).toBeOnTheScreen();
  // Declining doesn't close the screen by itself. It first shows a note, and `onClose` is called
  // after the person has confirmed it.
  press('Готово');
  expect(app.onClose).toHaveBeenCalled();
});

/**
 * These states are made once, when the file is loaded, and shared by the tests below. The minor's
 * game is truth or dare, which is hidden from them by age even though the partner is an adult.
 */
const pending = { ...invited(), tableGames: [{ ...theGame(invited()), detailsPending: true }] };
const minor: PairState = {
  ...invited({ gameId: 'truth-or-dare' }),
  profileAges: { me: 'minor', partner: 'adult' },
};

test.each([
  ['Загружаем партию…', pending],
  ['Эта партия недоступна на этом устройстве.', invited({ mode: 'one-device' })],
  ['18+ скрыто', minor],
])('a game that cannot be shown says «%s», and is left alone', async (note, state) => {
  const app = await open(state);
  expect(screen.getByText(note)).toBeOnTheScreen();
  // All three games are still open invitations without a wager. The empty list shows that opening
  // the screen doesn't join a game that it can't show.
  expect(app.actions).toEqual([]);
});

test('the cards are refused to a minor, and the refusal goes with the card in the browser', async () => {
  const playing = jest.fn();
  const card = (active: boolean) => (
    <TableGameScreen id="wish-cards-dark-1" active={active} onPlayingChange={playing} onClose={() => {}} />
  );
  await mountScreen(card(true), { state: minor, reducedMotion: true });
  press('Играть');
  expect(screen.getByText('18+ скрыто')).toBeOnTheScreen();
  screen.rerender(card(false));
  expect(screen.queryByText('18+ скрыто')).toBeNull();
  screen.rerender(card(true));
  // The calls are false at first, true after the press, and false when the card becomes inactive.
  // The refusal counts as playing too. Coming back adds no fourth call, because the card is at its
  // rules again.
  expect(playing.mock.calls.flat()).toEqual([false, true, false]);
});

test('«Табу» starts from its rules, on one phone only', async () => {
  const app = await mountScreen(<TableGameScreen id="wish-cards-dark-2" onClose={() => {}} />, {
    state: adults,
    reducedMotion: true,
  });
  expect(screen.queryByText('Играть с двух устройств')).toBeNull();
  press('Играть на одном устройстве');
  press('Рандомное желание');
  press('Начать игру');
  // The wish is drawn at random, so only its type can be checked. The game is already playing,
  // since on one phone there is nobody to wait for.
  expect(theGame(app.state())).toMatchObject({ status: 'playing', wager: expect.any(String) });
  expect(screen.getByText('Какой сценарий выпадет сейчас?')).toBeOnTheScreen();
});
