/*
 * Plays games through `reduceTableGame` and checks the state that they leave: the games
 * themselves, the messages, the drafts and the points. A test builds its state with `start` and
 * takes it further with `play`, which names the round and revision that the newest game has
 * reached. `by` changes the active person and so stands for the other phone. A refused action has
 * to give back the very same object, so refusals are checked with `toBe`, or with `toEqual` where
 * `by` makes a new object for each call. The last test takes games through storage with
 * `restoreTableGames`.
 */
import { activityInfo } from '@/domain/activities/activityInfo';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { TableGame, TableGameId } from '@/domain/records/games';
import type { PairState, Person } from '@/domain/records/pairState';
import type { Reduce, TableGameAction } from '@/store/actions';
import { unreadMessages } from '@/store/dialogue/readMarks';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { gameWagerCardContent } from './gameWagers';
import { restoreTableGames } from './restoreTableGames';
import { tableGameIds, tableGameList } from './tableGameList';
import { activeTableGame, tableGameView } from './tableGameRules';
import { reduceTableGame } from './tableGames';

// Jest lifts these mocks above the imports, so the reducer already gets the short lists. With
// eight cards of each kind the seeded draws stay the same when the real texts change: the index 1
// expected in the truth or dare test depends on this length.
jest.mock('./texts/questions', () => ({
  truthCards: ['t0', 't1', 't2', 't3', 't4', 't5', 't6', 't7'],
  dareCards: ['d0', 'd1', 'd2', 'd3', 'd4', 'd5', 'd6', 'd7'],
}));
jest.mock('./texts/aliasWords', () => ({
  aliasWordSets: Array.from({ length: 6 }, (_, set) =>
    Array.from({ length: 10 }, (_, word) => `${set}-${word}`),
  ),
}));
jest.mock('./texts/temptation', () => ({
  temptationRules: 'Rules',
  temptationCards: [1, 2, 3, 4].map((number) => `0${number} 5 | ? | ? | Task`).join('\n'),
}));

const now = Date.UTC(2026, 2, 10, 12);
/**
 * Both allow adult content here, so adult games start without a consent in the action. The test
 * about consent uses a plain `pairState()` instead.
 */
const pair = pairState({
  activitySpark: { adult: { me: 'allowed', partner: 'allowed' }, recent: { me: [], partner: [] } },
});
/**
 * With this entry in `rewardCounts` a game adds 5 to the `activityPoints` of the pair. Without it
 * the reward goes through `payPlayer`, 20 for a player.
 */
const withRubies: PairState = { ...pair, rewardCounts: { 'ruby:v1': now } };

/** Stands for the points that each person got for a game before there were rubies. */
const payPlayer: Reduce = (state, action) => {
  if (action.type !== 'GAME_COMPLETE' || action.id !== 'tic-tac-toe' || !action.rewardOnly) return state;
  const person = state.activePerson;
  const payment = { id: person, person, amount: 20, label: '', source: 'game', createdAt: now } as const;
  return { ...state, pointHistory: [payment, ...state.pointHistory] };
};
/**
 * `now` stands before the spread, so an action that brings its own time keeps it, as the tests
 * about invitations that lapse need.
 */
const reduce = (state: PairState, action: TableGameAction): PairState =>
  reduceTableGame(state, { now, ...action }, payPlayer);
const by = (person: Person, state: PairState): PairState => ({ ...state, activePerson: person });
const gameOf = (state: PairState) => state.tableGames.at(-1) as TableGame;
const notice = (state: PairState, key = 'table-game:g') =>
  state.messages.find(({ id }) => id === key) as ChatMessage;

/**
 * `fields` come last, so they can replace the id and the mode. A refused start gives back `state`
 * itself, which is the constant `pair` unless a test passes another one.
 */
const start = (gameId: TableGameId, fields?: object, state = pair) =>
  reduce(state, { type: 'TABLE_GAME_START', id: 'g', gameId, mode: 'one-device', ...fields });
const twoDevices = { mode: 'two-devices' };

/** A move on the game as it is. */
type Move = { type: TableGameAction['type']; [field: string]: unknown };
const play = (state: PairState, ...moves: Move[]) =>
  moves.reduce((reached, move) => {
    // Read afresh for each move, because an accepted one raises the revision: a game on two phones
    // is at 1 after the join and at 2 after the first mark. If these were read only once, the
    // second mark would be refused.
    const { id, round, revision } = gameOf(reached);
    return reduce(reached, { id, round, revision, ...move } as TableGameAction);
  }, state);
const cells = (...indexes: number[]): Move[] => indexes.map((index) => ({ type: 'TABLE_GAME_MOVE', index }));
const join: Move = { type: 'TABLE_GAME_JOIN', accept: true };
const close: Move = { type: 'TABLE_GAME_CLOSE' };
/**
 * Whoever begins takes 0, 1 and 2, the top row, while the other takes 3 and 4. So the fifth move
 * decides the match, no matter whether X or O began.
 */
const xWins = cells(0, 3, 1, 4, 2);

test('a game is for adults where its introduction says so', () => {
  for (const id of tableGameIds) {
    expect([id, tableGameList[id].adult]).toEqual([id, activityInfo(id).tier !== 'classic']);
  }
});

describe('starting', () => {
  test('one game of a kind and mode at a time', () => {
    const started = start('tic-tac-toe');
    expect(gameOf(started)).toMatchObject({ title: 'Крестики-нолики', owner: 'me', status: 'playing' });
    expect(start('tic-tac-toe', { id: 'other' }, started)).toBe(started);
    expect(start('alias', {}, started)).toBe(started);
    expect(start('tic-tac-toe', { id: 'other', ...twoDevices }, started).tableGames).toHaveLength(2);
    // The partner's phone has games of its own.
    expect(start('tic-tac-toe', { id: 'other' }, by('partner', started)).tableGames).toHaveLength(2);
    expect(start('tic-tac-toe', { id: 'other' }, play(started, close)).tableGames).toHaveLength(2);
  });

  test('games of one phone stay on it, and what is no game is none', () => {
    for (const gameId of ['alias', 'wish-cards-dark-1', 'wish-cards-dark-2'] as const) {
      expect(start(gameId, twoDevices)).toBe(pair);
      expect(gameOf(start(gameId)).gameId).toBe(gameId);
    }
    // Values that the types forbid can still arrive: an empty id, a number, an unknown mode, and
    // `toString`, a name that plain objects inherit, so that a mere lookup by key would find
    // something.
    const refused = [{ id: '' }, { id: 7 }, { mode: 'three-devices' }, { gameId: 'toString' }];
    for (const fields of refused) expect(start('tic-tac-toe', fields)).toBe(pair);
  });

  test('whoever shares a phone has to agree to an adult game as well', () => {
    const unknown = pairState();
    // The consent of the person who starts. On one phone `localConsent` has to come with it. On
    // two phones it is enough, since the partner's own consent is checked when they join.
    const asked = { adultConsent: true };
    for (const gameId of ['truth-or-dare', 'wish-cards-dark-1'] as const) {
      expect(start(gameId, asked, unknown)).toBe(unknown);
      expect(start(gameId, { ...asked, localConsent: true }, unknown).tableGames).toHaveLength(1);
    }
    expect(start('truth-or-dare', { ...asked, ...twoDevices }, unknown).tableGames).toHaveLength(1);
  });
});

describe('an invitation to another phone', () => {
  // Made at the real time and not at the fixed `now`, because `activeTableGame` is called below
  // without a time. The answers count from `createdAt`.
  const invited = start('tic-tac-toe', { ...twoDevices, now: Date.now() });
  const createdAt = gameOf(invited).createdAt;
  const joinAt = (at: number, accept = true) => play(by('partner', invited), { ...join, accept, now: at });

  test('lapses after ten minutes', () => {
    // The limit itself is already too late: after 600,000 ms the answer changes nothing, while one
    // millisecond earlier it still starts the game.
    expect(joinAt(createdAt + 600_000)).toEqual(by('partner', invited));
    const joined = joinAt(createdAt + 599_999);
    expect(gameOf(joined)).toMatchObject({ status: 'playing', participants: ['me', 'partner'] });
    expect(notice(joined)).toMatchObject({
      text: 'Крестики-нолики\nАня приглашает в игру',
      systemEvent: { status: 'accepted' },
      notificationText: 'Партнёр присоединился к игре',
      notificationFor: 'me',
    });
    expect(play(invited, join)).toBe(invited);
    expect(activeTableGame(invited, 'tic-tac-toe', 'two-devices')).toBe(gameOf(invited));
    const lapsed = start('tic-tac-toe', { ...twoDevices, now: createdAt - 600_000 });
    expect(
      start('tic-tac-toe', { id: 'next', ...twoDevices, now: createdAt }, lapsed).tableGames,
    ).toHaveLength(2);
  });

  test('can be declined, or thrown away', () => {
    const declined = joinAt(createdAt, false);
    expect(notice(declined)).toMatchObject({
      text: 'Приглашение в «Крестики-нолики» отклонено.',
      systemEvent: { status: 'declined' },
      notificationText: undefined,
    });
    const partner = by('partner', invited);
    // Before joining, the partner is no participant, so a plain close is refused. With `discard`
    // they can put the invitation away, and it ends as `closed` rather than `declined`.
    expect(play(partner, close)).toBe(partner);
    expect(gameOf(play(partner, { ...close, discard: true })).status).toBe('closed');
  });

  test('does not show the cards yet', () => {
    const game = gameOf(start('truth-or-dare', twoDevices));
    expect(tableGameView(game, 'me')).toBe(game);
    expect(tableGameView(game, 'partner')).not.toHaveProperty('truth');
    expect(tableGameView(gameOf(start('truth-or-dare')), 'partner')).toBeNull();
  });
});

describe('tic-tac-toe', () => {
  const joined = by('me', play(by('partner', start('tic-tac-toe', twoDevices)), join));

  /** Each on their own phone; "me" wins. */
  const playInTurn = (state: PairState) =>
    [0, 3, 1, 4, 2].reduce(
      (reached, cell, turn) => play(by(turn % 2 ? 'partner' : 'me', reached), ...cells(cell)),
      state,
    );

  test('two moves made at once: the first one counts', () => {
    // The move takes the game from revision 1 to 2. The partner's action names 1 and comes too
    // late, although by now it is the turn of O.
    const moved = play(joined, ...cells(4));
    expect(gameOf(moved)).toMatchObject({ revision: 2, tic: { turn: 'O' } });
    expect(
      reduce(by('partner', moved), { type: 'TABLE_GAME_MOVE', id: 'g', round: 0, revision: 1, index: 0 }),
    ).toEqual(by('partner', moved));
    expect(play(moved, ...cells(0))).toBe(moved);
    expect(gameOf(play(by('partner', moved), ...cells(0))).tic?.board[0]).toBe('O');
  });

  test('the dialogue calls whoever has to move, at its end, and says no more once the match is over', () => {
    // The message that came in between shows that a move takes the notice from its old place and
    // puts it at the end, under the same id.
    const later = { ...joined, messages: [...joined.messages, chatMessage({ id: 'since' })] };
    const moved = play(later, ...cells(0));
    expect(moved.messages.map(({ id }) => id)).toEqual(['since', 'table-game:g']);
    expect(unreadMessages(by('partner', moved)).map(({ id }) => id)).toContain('table-game:g');
    expect(notice(moved).notificationText).toBe('Крестики-нолики · твой ход.');
    for (const over of [playInTurn(joined), play(joined, ...cells(0), close)]) {
      for (const person of ['me', 'partner'] as const) expect(unreadMessages(by(person, over))).toEqual([]);
    }
  });

  test('a card that was deleted comes back to call whoever has to move, and for nothing else', () => {
    const deleted = { ...joined, messages: [] };
    // The move has to call the partner, so the notice is made anew. Closing calls nobody and
    // mustn't bring back a message that was deleted.
    expect(play(deleted, ...cells(0)).messages).toHaveLength(1);
    expect(play(deleted, close).messages).toEqual([]);
  });

  test('a match that is won: the loser owes the wager, and the pair is paid', () => {
    const started = start('tic-tac-toe', { wager: ' Завтрак\nв постель ' }, withRubies);
    const won = play(started, ...xWins);
    expect(notice(won)).toMatchObject({
      text: 'Крестики-нолики · победа: Аня',
      systemEvent: { kind: 'result' },
    });
    // The key holds the id of the game and the round of the match, so each match has a wager
    // message of its own: 0 here, and 1 after the rematch.
    const wager = notice(won, 'game-wager:table:g:0');
    expect(wager).toMatchObject({ text: 'Олег выполняет желание\nЗавтрак\nв постель', actor: 'partner' });
    expect(gameWagerCardContent({ ...won, partnerName: 'Лёша' }, wager)).toMatchObject({
      title: 'Лёша выполняет желание',
      subtitle: 'Завтрак\nв постель',
    });
    expect(gameWagerCardContent(won, notice(won))).toBeNull();
    const awardedPoints = { me: 5, partner: 0 };
    expect(gameOf(won)).toMatchObject({ awardedPoints, ticHistory: [{ round: 0, awardedPoints, at: now }] });

    const fulfilled = play(won, { type: 'TABLE_GAME_WAGER_DONE' });
    expect(play(fulfilled, { type: 'TABLE_GAME_WAGER_DONE' })).toBe(fulfilled);
    const closed = play(fulfilled, close);
    expect(closed.messages).toHaveLength(2);
    expect(closed.activityPoints).toBe(5);

    const next = play(fulfilled, { type: 'TABLE_GAME_REMATCH' });
    expect(gameOf(next)).toMatchObject({ round: 1, tic: { turn: 'O', result: null } });
    expect(gameOf(next)).not.toHaveProperty('wagerDoneAt');
    // The same cells as before, but now O begins and gets the top row. X loses, so this time it is
    // "me" who owes the wager.
    const second = play(next, ...cells(0, 3, 1, 4, 2));
    expect(notice(second, 'game-wager:table:g:1').actor).toBe('me');
    expect(gameOf(second).ticHistory).toHaveLength(2);
  });

  test('on two phones both have to ask for the next match', () => {
    const won = playInTurn(joined);
    const rematch: Move = { type: 'TABLE_GAME_REMATCH' };
    const asked = play(won, rematch);
    expect(gameOf(asked)).toMatchObject({ rematchBy: ['me'], round: 0, tic: { result: 'X' } });
    expect(play(asked, rematch)).toBe(asked);
    expect(gameOf(play(by('partner', asked), rematch))).toMatchObject({ rematchBy: [], round: 1 });
  });

  test('whoever is asked for another match hears it, until the game is closed or a new one begins', () => {
    const asked = play(playInTurn(joined), { type: 'TABLE_GAME_REMATCH' });
    const isUnread = (state: PairState) =>
      unreadMessages(by('partner', state)).some(({ id }) => id === 'table-game:g');
    expect(notice(asked)).toMatchObject({
      notificationFor: 'partner',
      notificationText: 'Крестики-нолики · партнёр хочет ещё партию.',
    });
    // The finished match still has the status `playing`. A new game of the same mode closes it, so
    // its request calls nobody any more. A game on one phone has another mode and leaves it alone.
    const anew = start('tic-tac-toe', { id: 'new', ...twoDevices }, asked);
    const beside = start('tic-tac-toe', { id: 'beside' }, asked);
    expect([asked, play(asked, close), anew, beside].map(isUnread)).toEqual([true, false, false, true]);
    expect(anew.tableGames.map(({ status }) => status)).toEqual(['closed', 'invited']);
  });

  test('before rubies each player is paid on their own', () => {
    expect(gameOf(play(start('tic-tac-toe'), ...xWins)).awardedPoints).toEqual({ me: 20 });
    const won = playInTurn(joined);
    // `payPlayer` pays whoever is active, so the partner's 20 means that the partner was active
    // for a moment. Afterwards the active person has to be the same as before.
    expect(won.activePerson).toBe('me');
    const awardedPoints = { me: 20, partner: 20 };
    expect(gameOf(won)).toMatchObject({ awardedPoints, ticHistory: [{ awardedPoints }] });
  });
});

describe('truth or dare', () => {
  const draw = (kind: string): Move => ({ type: 'TABLE_GAME_DRAW', kind });
  const next = (fields?: object): Move => ({ type: 'TABLE_GAME_NEXT', ...fields });

  test('the cards follow from the game, and turns pass', () => {
    const drawn = play(start('truth-or-dare'), draw('truth'));
    // The draw is seeded with the id, round, revision and kind, so it gives index 1 each time.
    // While this card is open, no other one can be drawn.
    expect(gameOf(drawn).truth?.card).toEqual({ kind: 'truth', index: 1 });
    expect(play(drawn, draw('dare'))).toBe(drawn);
    expect(play(start('truth-or-dare'), draw('constructor')).messages[0]?.systemEvent?.revision).toBe(1);
    // On one phone no answer is needed. The skipped card enters the history and moves the turn and
    // the round on, but `completed` stays at 1.
    const played = play(drawn, next(), draw('dare'), next({ skip: true }));
    expect(gameOf(played)).toMatchObject({
      round: 2,
      truth: { turn: 'me', completed: 1, history: [{ by: 'me' }, { by: 'partner', skipped: true }] },
    });
  });

  test('on two phones the truth is written', () => {
    const joined = by('me', play(by('partner', start('truth-or-dare', twoDevices)), join));
    const drawn: PairState = {
      ...play(joined, draw('truth')),
      questionDrafts: { 'table-game:g:0': { me: 'Чест', partner: 'Я' } },
    };
    // No answer, only blanks, one character over the limit of 3000, and a number. In each case the
    // card stays open.
    for (const fields of [{}, { answer: '  ' }, { answer: 'я'.repeat(3001) }, { answer: 7 }]) {
      expect(play(drawn, next(fields))).toBe(drawn);
    }
    const answered = play(drawn, next({ answer: ' Честно ' }));
    expect(gameOf(answered).truth?.history).toEqual([expect.objectContaining({ answer: 'Честно' })]);
    expect(answered.questionDrafts).toEqual({ 'table-game:g:0': { me: '', partner: 'Я' } });
    expect(notice(answered)).toMatchObject({
      text: 'Правда или действие · ходит Олег.',
      notificationText: 'Правда или действие · твой ход.',
      notificationFor: 'partner',
    });
  });

  test('is paid when both have played and it is ended, not when it is given up', () => {
    const started = start('truth-or-dare', {}, withRubies);
    // It takes a card from each. After the first one alone, closing brings 0. After both, closing
    // brings 5, but giving up with `discard` brings 0.
    const one = play(started, draw('dare'), next());
    expect(play(one, close).activityPoints).toBe(0);
    const both = play(one, draw('dare'), next());
    expect(play(both, { ...close, discard: true }).activityPoints).toBe(0);
    expect(play(both, close).activityPoints).toBe(5);
  });
});

describe('wish cards', () => {
  // One whole card: it is drawn, its two questions are rated 4, and `finish` raises the round by
  // one.
  const card: Move[] = [
    { type: 'TABLE_GAME_WISH', move: 'draw' },
    { type: 'TABLE_GAME_WISH', move: 'answer', question: 0, rating: 4 },
    { type: 'TABLE_GAME_WISH', move: 'answer', question: 1, rating: 4 },
    { type: 'TABLE_GAME_WISH', move: 'finish' },
  ];
  const started = start('wish-cards-dark-1', { wager: 'Массаж' }, withRubies);

  test('every third card is paid', () => {
    const two = play(started, ...card, ...card);
    expect([two.activityPoints, gameOf(two).round]).toEqual([0, 2]);
    const three = play(two, ...card);
    expect(three.activityPoints).toBe(5);
    expect(three.rewardCounts).toHaveProperty(['ruby:session:table:g:cards:3']);
  });

  test('the winner is known when the cards are put away', () => {
    const wager = 'game-wager:table:g:0';
    // After one card "me" is ahead, so the partner owes the wager. A second card with the same
    // ratings makes it a draw, and nobody owes anything. The key ends with 0 although the round is
    // 1 by then, because only tic-tac-toe puts its round there.
    expect(notice(play(started, ...card, close), wager).actor).toBe('partner');
    expect(notice(play(started, ...card, ...card, close), wager)).toBeUndefined();
    const gift: Move = { type: 'TABLE_GAME_WISH', move: 'set-points', target: 'me', points: 9 };
    expect(notice(play(started, gift, close), wager)).toBeUndefined();
  });
});

test('the word game ends with its winner, and a new one can begin', () => {
  const started = start('alias', { wager: 'Ужин' }, withRubies);
  const minute: Move[] = [{ type: 'TABLE_GAME_ALIAS', move: 'start', startedAt: 0 }];
  const turn = (guessed: boolean): Move[] => [
    ...minute,
    ...(guessed ? [{ type: 'TABLE_GAME_ALIAS', move: 'correct', position: 0, elapsedMs: 1 } as Move] : []),
    { type: 'TABLE_GAME_ALIAS', move: 'timeout', elapsedMs: 60_000 },
    { type: 'TABLE_GAME_ALIAS', move: 'next' },
  ];
  const done = play(started, ...[true, false, false, false, false, false].flatMap(turn));
  expect(gameOf(done)).toMatchObject({
    status: 'playing',
    alias: { phase: 'complete' },
    awardedPoints: { me: 5 },
  });
  expect(notice(done).text).toBe('С полуслова · Аня: 1 · Олег: 0\nПобеда: Аня\nОлег выполняет: Ужин');
  // Only the phase says that the game is over, as the status is still `playing`. A lookup that
  // went by the status alone would find this game and keep the next one from starting.
  expect(activeTableGame(done, 'alias', 'one-device')).toBeUndefined();
});

test('stored games come back as they were, unless they would break the application', () => {
  // One game for each kind of body, among them a finished match and an open card. All were started
  // as `g`, so they need different ids here: of two games with the same id, only one comes back.
  const games = [
    play(start('tic-tac-toe', {}, withRubies), ...xWins),
    play(start('truth-or-dare'), { type: 'TABLE_GAME_DRAW', kind: 'dare' }),
    start('alias'),
    start('wish-cards-dark-2'),
  ].map((state, index) => ({ ...gameOf(state), id: `g${index}` }));
  const stored = JSON.parse(JSON.stringify(games));
  expect(restoreTableGames([...stored, stored[0]])).toEqual(stored);
  const [tic, truth, alias, wish] = stored;
  const { tic: _body, ...summary } = tic;
  expect(restoreTableGames([summary])).toEqual([summary]);
  // Apart from `null`, each entry spoils a single field of a good game, so each one tests a check
  // of its own.
  const broken = [
    null,
    { ...tic, id: 1 },
    { ...tic, gameId: 'chess' },
    { ...tic, owner: 'system' },
    { ...tic, revision: 0.5 },
    { ...tic, participants: 'me' },
    { ...tic, tic: { board: [] } },
    { ...tic, ticHistory: [null] },
    { ...truth, truth: { ...truth.truth, card: { kind: 'lie', index: 0 } } },
    { ...truth, truth: { ...truth.truth, cards: { truth: [], dare: [] } } },
    { ...alias, alias: undefined },
    { ...wish, wish: { ...wish.wish, cards: [] } },
  ];
  expect(restoreTableGames(broken)).toEqual([]);
  expect(restoreTableGames({ 0: tic })).toEqual([]);
});
