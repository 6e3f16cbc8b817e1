/*
 * Plays the guessing game as a person sees it, from choosing a way to play up to leaving, and
 * calls `startGuess` directly where only its decision matters. Games are made by the real reducer
 * and then altered into the situation under test. The partner's moves come in through the mounted
 * app, so a test can place them between two taps. Most attention goes to what overlaps: double
 * taps, invitations that cross and moves that arrive at an awkward moment.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { AccessibilityInfo } from 'react-native';
import type { DeviceMode, GuessGame } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';
import { mountScreen } from '@/host/testing/mountScreen';
import { coveringWindows } from '@/platform/views/coveringWindows';
import { reducer } from '@/store/reducer';
import { pairState } from '@/store/testing/pairState';
import { GameSessionContext, PartnerUpdatesContext } from '@/ui/activity/activityContexts';
import { CelebrationConfetti } from '@/ui/icons/CelebrationConfetti';
import { GuessGameScreen } from './GuessGameScreen';
import { GuessGameView } from './GuessGameView';
import { startGuess } from './guessSetup';

/**
 * The asynchronous `act` lets the work that a press sets off settle before the next line looks at
 * the screen.
 */
const press = (name: string) => act(async () => fireEvent.press(screen.getByRole('button', { name })));

/**
 * Starts the game 'g' through the reducer, so it has all that a real one has, and lays `fields`
 * over it. The active person is its first player unless `fields` says otherwise.
 */
function withGame(mode: DeviceMode, fields: Partial<GuessGame> = {}): PairState {
  const { guessGames } = reducer(pairState(), {
    type: 'GUESS_START',
    id: 'g',
    collectionId: 'guess-home',
    mode,
  });
  return pairState({ guessGames: guessGames.map((game) => ({ ...game, ...fields })) });
}
const opened = <GuessGameScreen sessionId="g" onClose={() => {}} />;

test('two taps start one game and make one choice, and leaving leads back to the collections', async () => {
  const app = await mountScreen(<GuessGameScreen collectionId="guess-home" onClose={() => {}} />, {
    reducedMotion: true,
  });
  // Presses the first and the last control within one `act`, so the second press comes before the
  // screen is redrawn. If there is just one control, it is pressed twice.
  const tapTwice = (controls: (typeof screen.root)[]) =>
    act(async () => {
      for (const control of [controls[0], controls.at(-1)]) if (control) fireEvent.press(control);
    });
  await press('Играть на одном устройстве');
  await tapTwice(screen.getAllByRole('button', { name: 'Играть без желания' }));
  await press('Показать');
  await tapTwice(screen.getAllByRole('radio'));
  expect(app.state().guessGames).toHaveLength(1);
  // The two taps hit different options, and only the first one may arrive, which is option 0.
  expect(app.actions.filter(({ type }) => type === 'GUESS_CHOOSE')).toMatchObject([{ option: 0 }]);
  expect(screen.queryByText(/лучше не смотреть/)).toBeNull();

  // The last dialog is the topmost one. Its escape action asks to close it, as a screen reader
  // would.
  await act(async () =>
    screen.UNSAFE_getAllByProps({ role: 'dialog' }).at(-1)?.props.onAccessibilityEscape(),
  );
  await press('Выйти из игры');
  expect(app.state().guessGames[0]?.endedAt).toBeDefined();
  // Neither the wager step nor the round may be left over once the person is back at the list.
  expect(screen.queryByText('Сыграем на желание?')).toBeNull();
  expect(screen.queryByRole('button', { name: 'Показать' })).toBeNull();
  expect(screen.getByText('Милый бардак')).toBeOnTheScreen();
});

// Only an unfinished game, played in the chosen way and begun by this person, is gone on with.
// Each other row changes one of these three things.
test.each<[string, PairState, boolean]>([
  ['an unfinished game', withGame('one-device'), true],
  ['a game of the other way of playing', withGame('two-devices'), false],
  ['a game that was left', withGame('one-device', { endedAt: 1 }), false],
  ["the partner's game", withGame('one-device', { first: 'partner' }), false],
])('whether choosing its collection resumes %s', (_, state, resumes) => {
  const { setup } = startGuess(state, { mode: 'one-device' }, 'guess-home');
  // Resuming means both that the old id is used and that no wager is asked for again.
  expect([setup.gameId === 'g', !setup.wagerStep]).toEqual([resumes, resumes]);
});

// Joining at once needs a wish that agrees with the invitation. Spaces around it don't count, so '
// Мыть посуду' joins 'Мыть посуду', and an empty wish joins an invitation without one. A differing
// or unwritten wish leaves the person to read the terms first.
test.each([
  [undefined, 'Мыть посуду', false],
  ['', 'Мыть посуду', false],
  ['Кофе', undefined, false],
  [' Мыть посуду', 'Мыть посуду', true],
  ['', undefined, true],
])('who wants to play for %j joins the invitation for %j at once: %j', (own, wager, joins) => {
  const invited = withGame('two-devices', { first: 'partner', wager });
  const { setup, action } = startGuess(invited, { mode: 'two-devices' }, 'guess-home', own);
  // The setup leads to the partner's game in each row. Just the joining depends on the wish.
  expect([setup.gameId, action?.type]).toEqual(['g', joins ? 'GUESS_JOIN' : undefined]);
});

// The state has no game yet, so `startGuess` can know of it only from the queued actions. With the
// first action alone it finds 'waits'; with the closing one as well it finds nothing.
test('an invitation that waits for the connection is gone on with, unless it was left', () => {
  const collection = { collectionId: 'guess-home', mode: 'two-devices' } as const;
  const queue = [
    { type: 'GUESS_START', id: 'waits', ...collection },
    { type: 'GUESS_CLOSE', id: 'waits' },
  ] as const;
  const gameWith = (count: number) =>
    startGuess(pairState(), { mode: 'two-devices' }, 'guess-home', undefined, queue.slice(0, count)).setup
      .gameId;
  expect([gameWith(1), gameWith(2)]).toEqual(['waits', undefined]);
});

test('who has written a wish reads that the earlier invitation is for another one', async () => {
  const app = await mountScreen(<GuessGameScreen collectionId="guess-home" onClose={() => {}} />, {
    reducedMotion: true,
  });
  await press('Играть с двух устройств');
  fireEvent.changeText(screen.getByLabelText('Что выполнит проигравший?'), 'Кофе');
  const invitation = { id: 'p', collectionId: 'guess-home', wager: 'Мыть посуду' };
  // The partner's invitation arrives after the wish is written but before it is sent.
  app.partner({ type: 'GUESS_START', mode: 'two-devices', ...invitation });
  await press('Начать игру');
  expect(screen.getByText(/На желание: Мыть посуду Твоё желание «Кофе» не в игре/)).toBeOnTheScreen();
  await press('Присоединиться');
  // Just the partner's game exists, so pressing the start button hasn't made a second one.
  expect(app.state().guessGames).toMatchObject([{ id: 'p', stage: 'self' }]);
});

test('a wish for one game is not missing in another one, to which the partner has invited later', async () => {
  const app = await mountScreen(<GuessGameScreen collectionId="guess-home" onClose={() => {}} />, {
    reducedMotion: true,
  });
  await press('Играть с двух устройств');
  fireEvent.changeText(screen.getByLabelText('Что выполнит проигравший?'), 'Кофе');
  await press('Начать игру');
  // Moves the clock two minutes on for the partner's action alone, which makes that invitation
  // clearly the later one.
  const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 120_000);
  app.partner({ type: 'GUESS_START', mode: 'two-devices', id: 'p', collectionId: 'guess-fun' });
  clock.mockRestore();
  await press('Посмотреть приглашение');
  expect(screen.getByText('Олег приглашает сыграть')).toBeOnTheScreen();
  // The wish belongs to the person's own game, so the note that it lost to an earlier invitation
  // would be wrong here.
  expect(screen.queryByText(/было раньше/)).toBeNull();
});

test('both wait for each other in different games, and both go to the other one', async () => {
  const state = reducer(withGame('two-devices', { createdAt: 1 }), {
    type: 'GUESS_START',
    id: 'p',
    collectionId: 'guess-fun',
    mode: 'two-devices',
  });
  // The reducer has started 'p' for the active person, so its first player is changed to make it
  // the partner's invitation.
  const guessGames = state.guessGames.map((game) =>
    game.id === 'p' ? { ...game, first: 'partner' as const } : game,
  );
  const app = await mountScreen(opened, { state: { ...state, guessGames }, reducedMotion: true });
  expect(screen.getByText(/^Олег тоже приглашает: «/)).toBeOnTheScreen();
  await press('Посмотреть приглашение');
  expect(screen.getByText('Олег приглашает сыграть')).toBeOnTheScreen();
  // The partner joins 'g' while this person is looking at 'p'.
  app.partner({ type: 'GUESS_JOIN', id: 'g' });
  // The joined game goes on and the other one ends. The options on screen show that the person was
  // taken back to the game that was joined.
  expect(app.state().guessGames).toMatchObject([{ stage: 'self' }, { endedAt: expect.any(Number) }]);
  expect(screen.getAllByRole('radio')).not.toHaveLength(0);
});

test('a screen reader says what has come of a round, and that the partner has left', async () => {
  const state = withGame('two-devices', { stage: 'self' });
  const app = await mountScreen(opened, { state, reducedMotion: true });
  await act(async () => void fireEvent.press(screen.getAllByRole('radio')[0] as typeof screen.root));
  const spoken = jest.mocked(AccessibilityInfo.announceForAccessibility);
  // Forgets what was said about the person's own pick, so that only the partner's move is counted.
  spoken.mockClear();
  app.partner({ type: 'GUESS_CHOOSE', id: 'g', index: 0, stage: 'guess', option: 1 });
  // One announcement has the result and both picks, each on a line of its own.
  expect(spoken.mock.calls).toEqual([[expect.stringMatching(/^Ответы не совпали\nАня: .+\nОлег: .+$/)]]);
  app.partner({ type: 'GUESS_CLOSE', id: 'g' });
  expect(spoken).toHaveBeenLastCalledWith('Игра закончена.');
});

// The new game starts from the rules again, with the question about a wager, and takes nothing
// over from the ended one.
test('a game that was left leads to another one', async () => {
  await mountScreen(opened, { state: withGame('two-devices', { endedAt: 1 }), reducedMotion: true });
  await press('Сыграть ещё раз');
  await press('Играть с двух устройств');
  expect(screen.getByText('Сыграем на желание?')).toBeOnTheScreen();
});

// Both calls get a state without games, just as if the first start were still on its way. The ids
// have to differ nonetheless, or two games would share one.
test('a second start gets another id while the first has not reached the server', () => {
  const step = (id: string) => startGuess(pairState(), { mode: 'two-devices' }, id).setup.wagerStep?.nextId;
  expect(step('guess-home')).not.toBe(step('guess-fun'));
});

test('an adult collection is neither started nor offered without consent', async () => {
  const app = await mountScreen(<GuessGameScreen collectionId="guess-hot" onClose={() => {}} />);
  await press('Играть с двух устройств');
  expect(screen.getByText('18+ скрыто')).toBeOnTheScreen();
  // Hidden elements are searched too, so the title may not even be present under a covering sheet.
  expect(screen.queryByText('Спать ещё рано', { includeHiddenElements: true })).toBeNull();
  expect(app.actions).toEqual([]);
});

// What an ended game reads depends on how far it got. One in the stage 'self' is over, while one
// still at the invitation was declined if the partner ended it, and otherwise no longer holds. The
// invitation to an adult game reads the same whether the partner's age is 'adult' or 'unknown'.
test.each<[string, PairState]>([
  ['Эта игра недоступна.', pairState()],
  ['Эта игра недоступна.', withGame('one-device', { first: 'partner' })],
  ['Игра закончена.', withGame('two-devices', { stage: 'self', endedAt: 1 })],
  ['Приглашение отклонено.', withGame('two-devices', { endedAt: 1, endedBy: 'partner' })],
  ['Приглашение больше не действует.', withGame('two-devices', { endedAt: 1 })],
  ['18+ скрыто', withGame('one-device', { adult: true })],
  ...(['adult', 'unknown'] as const).map((partner): [string, PairState] => [
    'Каждый играет со своего устройства. После подключения партнёра игра продолжится. 18+ видят те, у кого это включено в профиле.',
    { ...withGame('two-devices', { adult: true }), profileAges: { me: 'adult', partner } },
  ]),
  [
    'Ничья – никто не выполняет желание.',
    withGame('two-devices', { stage: 'complete', endedAt: 1, wager: 'Чай' }),
  ],
])('opened by its id, a game reads «%s»', async (text, state) => {
  await mountScreen(opened, { state });
  expect(screen.getByText(text)).toBeOnTheScreen();
});

test.each<[string, Partial<GuessGame>, boolean]>([
  ['ends on the screen', { stage: 'reveal', nextReady: ['me'] }, true],
  ['is looked up', { stage: 'complete', endedAt: 1 }, false],
])('whether a game that %s is celebrated', async (_, fields, celebrated) => {
  // Ten rounds with the index 9 put the game in its last round. This person is ready already, so
  // the partner's step completes it.
  const rounds = Array.from({ length: 10 }, () => ({ actual: 0, guess: 0 }));
  const app = await mountScreen(opened, { state: withGame('two-devices', { ...fields, rounds, index: 9 }) });
  app.partner({ type: 'GUESS_NEXT', id: 'g', index: 9 });
  // A game that was complete when the screen opened isn't celebrated.
  expect(screen.UNSAFE_getByType(CelebrationConfetti).props.active).toBe(celebrated);
});

test('of a summary the details are asked for at once', async () => {
  const watch = jest.fn(() => () => {});
  // Without its rounds and situations the game is only a summary, which can't be played until the
  // details have come.
  const state = withGame('one-device', { detailsPending: true, rounds: undefined, situations: undefined });
  await mountScreen(<GameSessionContext value={watch}>{opened}</GameSessionContext>, { state });
  expect(screen.getByText('Загружаем вопросы…')).toBeOnTheScreen();
  expect(watch).toHaveBeenCalledWith('g', true);
});

// Closing gives the game up and sends that, although the state doesn't have it yet. Being called
// away closes only the screen and sends nothing, so the game remains.
test.each([
  ['closes it', () => press('Закрыть'), ['GUESS_CLOSE']],
  ['is called away', () => act(async () => void coveringWindows.putAway(true)), []],
])('a new game that the server does not have yet: whoever %s', async (_, leave, sent) => {
  const onClose = jest.fn();
  // 'new' isn't in the state. `expected` marks it as a game that is still to come.
  const app = await mountScreen(<GuessGameView expected gameId="new" onClose={onClose} />, {
    reducedMotion: true,
  });
  await leave();
  expect(app.actions.map(({ type }) => type)).toEqual(sent);
  expect(onClose).toHaveBeenCalledTimes(1);
});

// The loss of the connection has to be told both before the questions are there and in the middle
// of a round.
test.each([
  ['its questions are awaited', { detailsPending: true, rounds: undefined, situations: undefined }],
  ['both pick', {}],
])('a game on two phones tells of a lost connection while %s', async (_, fields) => {
  const sync = { status: { phase: 'offline', pending: 0 } as const };
  await mountScreen(opened, { state: withGame('two-devices', fields), sync });
  expect(screen.getByText('Нет связи. Игра продолжится, когда она появится.')).toBeOnTheScreen();
});

test('who waits for the partner can still leave when their pick arrives in the middle of the question', async () => {
  const onClose = jest.fn();
  const unwatch = jest.fn();
  // Whoever watches for the partner's updates gets `unwatch` to stop with, which shows later that
  // the waiting has ended.
  const app = await mountScreen(
    <PartnerUpdatesContext value={() => unwatch}>
      <GuessGameScreen sessionId="g" onClose={onClose} />
    </PartnerUpdatesContext>,
    { state: withGame('two-devices', { stage: 'self' }), reducedMotion: true },
  );
  await act(async () => fireEvent.press(screen.getAllByRole('radio')[0] as never));
  expect(screen.getByText('Выбор сохранён')).toBeOnTheScreen();
  // Opens the question whether to leave, which stays unanswered while the partner's pick arrives.
  await act(async () => fireEvent.press(screen.getByText('Закрыть')));
  app.partner({ type: 'GUESS_CHOOSE', id: 'g', index: 0, stage: 'guess', option: 1 });
  expect(unwatch).toHaveBeenCalled();

  // The pick has replaced the waiting page beneath, yet the question must still be there and its
  // answer must still end the game.
  await press('Выйти из игры');
  expect(onClose).toHaveBeenCalledTimes(1);
  expect(app.state().guessGames[0]?.endedAt).toBeDefined();
});
