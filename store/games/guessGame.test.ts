/*
 * Plays "Кто из нас" through `reduceGuessGame` and compares the states that come out, on one phone
 * and on two. Moves are built from small helpers: `start` makes a game, `round` and `playAll`
 * carry it on, and `by` changes who is acting. A refused action has to return the very state it
 * was given, so refusals are checked with `toBe` and accepted moves by their contents. The later
 * tests cover hidden picks, restoring stored games and the checks on situations.
 */
import type { GuessGame } from '@/domain/records/games';
import type { PairState, Person } from '@/domain/records/pairState';
import type { GuessGameAction } from '@/store/actions';
import { unreadChatCount } from '@/store/dialogue/readMarks';
import { pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';
import { reduceGuessGame } from './guessGame';
import { guessRoundView, guessScores, projectGuessSession } from './guessRounds';
import { validGuessCollectionSituations, validGuessSituations } from './guessSituations';
import { restoreGuessGames } from './restoreGuessGames';

// Jest moves this call above the imports, so the factory builds its texts from helpers of its own
// and uses nothing declared outside it.
jest.mock('@/domain/catalogue/texts/guess', () => {
  // The parts of a line are the id, the question, the options and the topic to discuss, as the
  // round view further down shows.
  const situations = (count: number) =>
    Array.from({ length: count }, (_, index) => `s${index} | Who? | {target} | {other} | Why?`).join('\n');
  // The sizes matter: ten is just enough for a game, twelve forces a selection, and nine is too
  // few to start.
  const collection = { title: 'В дороге', minutes: 10, icon: 'map' };
  return {
    guessTexts: {
      ten: { ...collection, situations: situations(10) },
      twelve: { ...collection, situations: situations(12) },
      hot: { ...collection, adult: true, situations: situations(10) },
      short: { ...collection, situations: situations(9) },
    },
  };
});

/**
 * A fixed moment, so that `endedAt` and `wagerDoneAt` can be compared exactly.
 */
const now = Date.UTC(2026, 2, 10, 12);
const empty = pairState({ rewardCounts: { 'ruby:v1': now } });
/**
 * Stands for the other partner's phone: the same state with another active person. It is a new
 * object, so an identity check has to compare with this copy and not with the state passed in.
 */
const by = (person: Person, state: PairState): PairState => ({ ...state, activePerson: person });
/**
 * An action's own `now` wins over the fixed one, which the test with two crossing invitations
 * needs.
 */
const reduce = (state: PairState, action: GuessGameAction) => reduceGuessGame(state, { now, ...action });
const gameOf = (state: PairState) => state.guessGames[0] as GuessGame;
const textOf = (state: PairState, key = 'guess-game:game-1') =>
  state.messages.find(({ id }) => id === key)?.text;

const id = 'game-1';
/**
 * `fields` is a loose object and is spread last, so a test can override the id or pass values that
 * the action type forbids, such as the number 1 as an id.
 */
const start = (fields?: object, state = empty) =>
  reduce(state, { type: 'GUESS_START', id, collectionId: 'ten', ...fields });

/** One round on one phone: `me` is asked in the even ones. */
function round(state: PairState, index: number, actual: number, guess: number): PairState {
  // The order follows the stages self-ready, self, guess-ready, guess, and the round ends in
  // reveal. The active person stays the same, since a shared phone doesn't tell who is holding it.
  const moves: GuessGameAction[] = [
    { type: 'GUESS_READY', id, index },
    { type: 'GUESS_CHOOSE', id, index, stage: 'self', option: actual },
    { type: 'GUESS_READY', id, index },
    { type: 'GUESS_CHOOSE', id, index, stage: 'guess', option: guess },
  ];
  return moves.reduce(reduce, state);
}

/**
 * The true answer is option 0 in each round, so `guess` returns 0 for a hit and another option for
 * a miss. The tenth `GUESS_NEXT` completes the game.
 */
function playAll(state: PairState, guess: (index: number) => number): PairState {
  let reached = state;
  for (let index = 0; index < 10; index += 1) {
    reached = reduce(round(reached, index, 0, guess(index)), { type: 'GUESS_NEXT', id, index });
  }
  return reached;
}

// The same id has to give the same situations in the same order. Ten of ten keep their order; of
// twelve, this id leaves out s6 and s10. A change to the random numbers or to the selection alters
// the second list.
test('the id of a game decides on its situations', () => {
  const ids = (collectionId: string) => gameOf(start({ collectionId })).situations.map((each) => each.id);
  expect(ids('ten')).toEqual(['s0', 's1', 's2', 's3', 's4', 's5', 's6', 's7', 's8', 's9']);
  expect(ids('twelve')).toEqual(['s4', 's7', 's1', 's3', 's2', 's5', 's11', 's8', 's0', 's9']);
});

test('what cannot be started', () => {
  const started = start();
  // An id that is already taken starts nothing, so a repeated start can't add a second game.
  expect(start({}, started)).toBe(started);
  for (const fields of [{ collectionId: 'short' }, { collectionId: 'none' }, { id: '' }, { id: 1 }]) {
    expect(start(fields)).toBe(empty);
  }
  // Without consent the collection for adults is refused, and with it the game is marked as adult.
  expect(start({ collectionId: 'hot' })).toBe(empty);
  expect(gameOf(start({ collectionId: 'hot', adultConsent: true })).adult).toBe(true);
  expect(gameOf(start({ wager: '  ' }))).not.toHaveProperty('wager');
  // The wish is trimmed before it is cut, so the leading space doesn't use up one of the 240
  // characters.
  expect(gameOf(start({ wager: ` ${'я'.repeat(300)}` })).wager).toBe('я'.repeat(240));
});

// `SPARK_ADULT` isn't an action of this game, so the test sends it through `run`.
test('who refuses 18+ in the middle of such a game ends it for both', () => {
  const adults = pairState({ profileAges: { me: 'adult', partner: 'adult' } });
  const invited = start({ collectionId: 'hot', mode: 'two-devices', adultConsent: true }, adults);
  const playing = reduce(by('partner', invited), { type: 'GUESS_JOIN', id, adultConsent: true });
  const refused = run(playing, { type: 'SPARK_ADULT', person: 'partner', choice: 'blocked', now });
  expect(gameOf(playing).stage).toBe('self');
  expect(gameOf(refused).endedAt).toBe(now);
});

test('on one phone the partners pick in turn', () => {
  const started = start();
  expect(textOf(started)).toBe('Кто из нас · В дороге\nРазобрали 0 из 10 ситуаций. Игра с одного телефона.');
  const choosing = reduce(started, { type: 'GUESS_READY', id, index: 0 });
  // The stage is now self in round 0. In order: there is nothing to get ready for, the guess comes
  // too early, option 2 doesn't exist among two, round 1 isn't open, nothing is revealed yet, and
  // a game on one phone can't be joined.
  const refused: GuessGameAction[] = [
    { type: 'GUESS_READY', id, index: 0 },
    { type: 'GUESS_CHOOSE', id, index: 0, stage: 'guess', option: 0 },
    { type: 'GUESS_CHOOSE', id, index: 0, stage: 'self', option: 2 },
    { type: 'GUESS_CHOOSE', id, index: 1, stage: 'self', option: 0 },
    { type: 'GUESS_NEXT', id, index: 0 },
    { type: 'GUESS_JOIN', id },
  ];
  for (const action of refused) expect(reduce(choosing, action)).toBe(choosing);

  // Option 1 is true and option 0 is guessed, so the round counts as played but not as matched.
  const revealed = round(started, 0, 1, 0);
  expect(gameOf(revealed)).toMatchObject({
    stage: 'reveal',
    rounds: [{ actual: 1, guess: 0 }, ...Array(9).fill({})],
  });
  expect(textOf(revealed)).toContain('Разобрали 1 из 10');
  expect(guessRoundView(gameOf(revealed))).toEqual({
    id: 's0',
    prompt: 'Who?',
    options: ['{target}', '{other}'],
    target: 'me',
    actual: '{other}',
    guess: '{target}',
    matched: false,
    discussion: 'Why?',
  });
  // "me" started this game on one phone, so the partner can't close it. Only the list is compared,
  // because `by` has already copied the state.
  expect(reduce(by('partner', revealed), { type: 'GUESS_CLOSE', id }).guessGames).toBe(revealed.guessGames);
  const closed = reduce(revealed, { type: 'GUESS_CLOSE', id });
  expect(textOf(closed)).toBe('Кто из нас · игра закончена.');
  expect(reduce(closed, { type: 'GUESS_NEXT', id, index: 0 })).toBe(closed);
});

test('the loser of a finished game owes the wager, and the pair is paid once', () => {
  // The partner guesses in the even rounds and is right, "me" in the odd ones and is not.
  const done = playAll(start({ wager: 'Кофе' }), (index) => index % 2);
  expect(guessScores(gameOf(done))).toEqual({ me: 0, partner: 5 });
  expect(textOf(done)).toBe('Кто из нас · В дороге\nАня: 0 / 5 · Олег: 5 / 5');
  expect(textOf(done, 'game-wager:guess:game-1')).toBe('Аня выполняет желание\nКофе');
  // The session is paid as a single entry, and one more `GUESS_NEXT` in the finished game leaves
  // the state as it is.
  expect(done.pointHistory.map(({ amount, label }) => [amount, label])).toEqual([[5, 'Игра · В дороге']]);
  expect(reduce(done, { type: 'GUESS_NEXT', id, index: 9 })).toBe(done);

  const fulfilled = reduce(done, { type: 'GUESS_WAGER_DONE', id });
  expect(gameOf(fulfilled).wagerDoneAt).toBe(now);
  expect(reduce(fulfilled, { type: 'GUESS_WAGER_DONE', id })).toBe(fulfilled);

  // All guesses are right, so it is 5 to 5: the game's own message stays the only one and nobody
  // owes the wish. It can still be marked as done, since marking doesn't look at the scores.
  const tie = playAll(start({ wager: 'Кофе' }), () => 0);
  expect(tie.messages).toHaveLength(1);
  expect(gameOf(reduce(tie, { type: 'GUESS_WAGER_DONE', id })).wagerDoneAt).toBe(now);
});

// These states are built once and shared by the tests below, which works because the reducer
// returns new objects instead of changing old ones.
describe('on two phones', () => {
  const invited = start({ mode: 'two-devices' });
  const joined = reduce(by('partner', invited), { type: 'GUESS_JOIN', id });
  const guessed = reduce(joined, { type: 'GUESS_CHOOSE', id, index: 0, stage: 'guess', option: 1 });
  const revealed = reduce(by('me', guessed), {
    type: 'GUESS_CHOOSE',
    id,
    index: 0,
    stage: 'self',
    option: 1,
  });

  test('the partner joins, and both pick in any order', () => {
    expect(invited.messages).toEqual([
      expect.objectContaining({
        text: 'Аня приглашает в «Кто из нас · В дороге»',
        gameId: 'guess-session:game-1',
        targetId: 'guess-online:game-1',
        notificationFor: 'partner',
      }),
    ]);
    // The inviter can't accept their own invitation.
    expect(reduce(invited, { type: 'GUESS_JOIN', id })).toBe(invited);
    expect(joined.messages[0]).toMatchObject({ actor: undefined, notificationFor: 'me' });
    expect(guessed.messages[0]).toMatchObject({
      notificationFor: 'me',
      notificationText: 'Кто из нас · твой ход.',
    });
    expect(revealed.messages[0]?.notificationFor).toBeUndefined();
    // A pick is final, even while the partner is still choosing.
    expect(reduce(guessed, { type: 'GUESS_CHOOSE', id, index: 0, stage: 'guess', option: 0 })).toBe(guessed);
    expect(gameOf(revealed)).toMatchObject({
      stage: 'reveal',
      rounds: [{ actual: 1, guess: 1, submitted: ['partner', 'me'] }, ...Array(9).fill({})],
    });
    // A declined invitation keeps its stage; only `endedAt` shows that it is over.
    const closed = reduce(by('partner', invited), { type: 'GUESS_CLOSE', id });
    expect(gameOf(closed)).toMatchObject({ stage: 'invited', endedAt: now });
    // Nobody is told of their own refusal.
    expect(unreadChatCount(closed)).toBe(0);
  });

  // The number is how many milliseconds after the first invitation the second was made; -1 means
  // that it was made earlier but arrives later.
  test.each([
    ['the same wish', 'Кофе', 1, { stage: 'self', wager: 'Кофе' }],
    ['a later wish', 'Чай', 1, { stage: 'invited', first: 'me' as const, wager: 'Кофе' }],
    ['no wish', undefined, 1, { stage: 'invited', first: 'me' as const, wager: 'Кофе' }],
    ['an earlier wish', 'Чай', -1, { stage: 'invited', first: 'partner' as const, wager: 'Чай' }],
  ])('both invite, the second one with %s', (_, wager, later, expected) => {
    const first = start({ mode: 'two-devices', wager: 'Кофе' });
    const both = start({ id: 'game-2', mode: 'two-devices', wager, now: now + later }, by('partner', first));
    // Just one game is left, under the id of the first, whichever invitation wins.
    expect(both.guessGames).toEqual([expect.objectContaining({ id, ...expected })]);
    // The first row has no `first`, as that game has begun and its message is no longer an
    // invitation.
    const inviter = 'first' in expected && { me: 'Аня', partner: 'Олег' }[expected.first];
    if (inviter) expect(textOf(both)).toBe(`${inviter} приглашает в «Кто из нас · В дороге»`);
  });

  test('a pick stays hidden until both have picked', () => {
    // "me" learns that the partner has picked but not what, while the partner still sees their own
    // guess.
    expect(projectGuessSession(gameOf(guessed), 'me').rounds[0]).toEqual({ submitted: ['partner'] });
    expect(projectGuessSession(gameOf(guessed), 'partner').rounds[0]).toEqual({
      guess: 1,
      submitted: ['partner'],
    });
    expect(projectGuessSession(gameOf(revealed), 'partner').rounds[0]).toMatchObject({ actual: 1, guess: 1 });
  });

  test('both have to ask for the next round', () => {
    const next: GuessGameAction = { type: 'GUESS_NEXT', id, index: 0 };
    const once = reduce(revealed, next);
    expect(gameOf(once)).toMatchObject({ stage: 'reveal', nextReady: ['me'] });
    // Asking twice doesn't stand in for the partner's consent.
    expect(reduce(once, next)).toBe(once);
    const twice = reduce(by('partner', once), next);
    expect(gameOf(twice)).toMatchObject({ stage: 'self', index: 1, nextReady: [] });
    expect(textOf(twice)).toContain('Разобрали 1 из 10 ситуаций. Каждый со своего устройства.');
  });

  test('a game whose details are missing can only be closed', () => {
    // Takes the situations and rounds out, so that only the summary of the game is left.
    const { situations: _, rounds: __, ...summary } = gameOf(invited);
    const waiting = {
      ...by('partner', invited),
      guessGames: [{ ...summary, detailsPending: true } as GuessGame],
    };
    expect(reduce(waiting, { type: 'GUESS_JOIN', id })).toBe(waiting);
    expect(guessRoundView(gameOf(waiting))).toBeNull();
    expect(gameOf(reduce(waiting, { type: 'GUESS_CLOSE', id })).endedAt).toBe(now);
  });

  test('stored games come back as they were, unless they make no sense', () => {
    const sound = [
      revealed,
      guessed,
      invited,
      round(start({ id: 'other' }), 0, 0, 0),
      playAll(start(), () => 0),
    ];
    for (const state of sound) {
      // The trip through JSON drops undefined fields, as storing a game as text would.
      const stored = JSON.parse(JSON.stringify(state.guessGames));
      expect(restoreGuessGames(stored)).toEqual(stored);
    }
    const game = gameOf(revealed);
    const [first, ...rest] = game.rounds;
    // Each entry spoils one thing in a sound game that stands at the reveal of round 0: for
    // instance index 1 points to a round without picks, and the last entry has picks in a round
    // not reached yet.
    const broken: object[] = [
      { id: '' },
      { minutes: 0 },
      { adult: 'yes' },
      { index: 10 },
      { index: 1 },
      { stage: 'guess' },
      { stage: 'complete' },
      { nextReady: ['system'] },
      { mode: 'one-device', stage: 'self' },
      { situations: game.situations.slice(1) },
      { rounds: rest },
      { rounds: [{ ...first, actual: 2 }, ...rest] },
      { rounds: [{ actual: 1 }, ...rest] },
      { rounds: [first, first, ...rest.slice(1)] },
    ];
    const entries = broken.map((fields) => ({ ...game, ...fields }));
    // Of two entries with the same id one is kept, and bad entries are dropped without losing the
    // sound one.
    expect(restoreGuessGames([null, ...entries, game, game])).toEqual([game]);
    expect(restoreGuessGames({ 0: game })).toEqual([]);
  });
});

test('situations have different ids and two to four different options', () => {
  const ten = gameOf(start()).situations;
  const [first, ...rest] = ten;
  // The added situation repeats the id s0 apart from a space. The list of a game refuses it, while
  // the looser check for a collection accepts it.
  expect([validGuessSituations(ten), validGuessSituations([...ten, { ...first, id: ' s0' }])]).toEqual([
    true,
    false,
  ]);
  expect(validGuessCollectionSituations([...ten, { ...first, id: ' s0' }])).toBe(true);
  for (const fields of [{ id: 's1' }, { options: ['a'] }, { options: ['a', 'a'] }, { discussion: ' ' }]) {
    expect(validGuessSituations([{ ...first, ...fields }, ...rest])).toBe(false);
  }
});
