/*
 * Replays starts from two phones through the store and checks that the order in which they arrive
 * doesn't matter. Each `Start` builds an action for a person and a time, and `begun` runs such
 * actions from the same base state and returns the games and sessions that result. Most tests
 * compare two such results, swapping the order or leaving one start out.
 */
import type { Person } from '@/domain/records/pairState';
import type { StoreAction } from '@/store/actions';
import { pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';
import { nextSessionId } from './beginnings';

const now = Date.UTC(2026, 2, 10, 12);
const state = pairState();

type Start = (by: Person, at: number) => StoreAction;

/**
 * Only the partner's start can carry the wish; `me` always starts without one. So
 * `match('Массаж')` gives two starts that differ in their wager, and `match()` two that agree.
 */
const match =
  (wager = ''): Start =>
  (by, at) => ({
    type: 'TABLE_GAME_START',
    id: `of ${by}`,
    gameId: 'tic-tac-toe',
    mode: 'two-devices',
    wager: by === 'me' ? '' : wager,
    now: at,
  });
const table = match();
const guess =
  (collections: Record<Person, string>, wager = ''): Start =>
  (by, at) => ({
    type: 'GUESS_START',
    id: `of ${by}`,
    collectionId: collections[by],
    mode: 'two-devices',
    wager: by === 'me' ? '' : wager,
    now: at,
  });
/**
 * The id is worked out from the base state for both persons, as on two phones that haven't heard
 * of each other's start.
 */
const scenario: Start = (by, at) => ({
  type: 'SCENARIO_START',
  session: {
    id: nextSessionId(state.scenarioSessions, 'scenario', 'trip'),
    gameId: 'trip',
    title: 'Отпуск',
    cards: [{ id: 'a', prompt: 'Куда?' }],
    index: 0,
    answers: {},
    createdAt: at,
    organizer: by,
  },
  now: at,
});

const home = 'guess-home';
const kinds: [string, Start][] = [
  ['a match', table],
  ['a game of «Кто из нас»', guess({ me: home, partner: home })],
  ['games of two collections', guess({ me: home, partner: 'guess-fun' })],
  ['a scenario', scenario],
];

/** All that they have begun, but for the ids, which nobody sees. */
function begun(...starts: [by: Person, StoreAction][]) {
  // The start of a match or guessing game doesn't say who makes it, so the active person is set
  // before each one.
  const steps = starts.flatMap(([person, action]) => [{ type: 'PERSON', person }, action]);
  const { tableGames, guessGames, scenarioSessions } = run(state, ...steps);
  return [...tableGames, ...guessGames, ...scenarioSessions].map(({ id: _, ...rest }) => rest);
}

test.each(kinds.flatMap(([what, start]) => [0, 300, -2000].map((gap) => [what, gap, start] as const)))(
  'both start %s, %i ms apart: it is one, whichever start the server hears of first',
  (_what, gap, start) => {
    const mine: [Person, StoreAction] = ['me', start('me', now)];
    const theirs: [Person, StoreAction] = ['partner', start('partner', now + gap)];
    const one = begun(mine, theirs);
    expect(one).toHaveLength(1);
    expect(begun(theirs, mine)).toEqual(one);
    // A negative gap puts the partner's start first in time, even when it is heard of second. At a
    // gap of 0, `me` leads in both orders.
    const leader = gap < 0 ? 'partner' : 'me';
    // The leader's field differs by kind, such as `owner` in a match and `first` in a guessing
    // game, so all values are searched.
    expect(Object.values(one[0] ?? {})).toContain(leader);
    expect(one[0]).not.toMatchObject({ status: 'invited' });
    expect(one[0]).not.toMatchObject({ stage: 'invited' });
  },
);

// The wagers differ, so the later start neither joins the earlier invitation nor opens a second
// one.
test.each([300, -2000])('an invitation for another wish, %i ms later, leaves the earlier one open', (gap) => {
  const inviter = gap < 0 ? 'partner' : 'me';
  for (const [start, open] of [
    [match('Массаж'), { status: 'invited', owner: inviter }],
    [guess({ me: home, partner: home }, 'Массаж'), { stage: 'invited', first: inviter }],
  ] as const) {
    const mine: [Person, StoreAction] = ['me', start('me', now)];
    const theirs: [Person, StoreAction] = ['partner', start('partner', now + gap)];
    const left = begun(mine, theirs);
    expect(left).toEqual([expect.objectContaining(open)]);
    expect(begun(theirs, mine)).toEqual(left);
  }
});

// The partner's start is 15 minutes older but arrives last. It must leave the newer invitation as
// if it had never come, whether or not the wishes agree.
test.each(['', 'Массаж'])('an invitation that ran out in a tunnel takes nobody’s place, for «%s»', (wish) => {
  const start = match(wish);
  const mine: [Person, StoreAction] = ['me', start('me', now)];
  expect(begun(mine, ['partner', start('partner', now - 15 * 60_000)])).toEqual(begun(mine));
});

test.each(kinds)('who starts %s again has started one', (_what, start) => {
  const again = { ...start('me', now + 60_000), id: 'again' } as StoreAction;
  expect(begun(['me', start('me', now)], ['me', again])).toEqual(begun(['me', start('me', now)]));
});

test('a finished match is no open one: the next start ends it and makes a new game', () => {
  // Even turns are `me`, who takes cells 0, 1 and 2 and wins on the fifth move. The revision rises
  // with each move, from 1 to 5.
  const cells = [0, 3, 1, 4, 2].map((index, turn) => [
    { type: 'PERSON', person: turn % 2 ? 'partner' : 'me' },
    { type: 'TABLE_GAME_MOVE', id: 'of me', round: 0, revision: turn + 1, index, now },
  ]);
  const next = run(
    state,
    table('me', now),
    { type: 'PERSON', person: 'partner' },
    table('partner', now),
    ...cells.flat(),
    { ...table('partner', now + 1), id: 'next' },
  );
  expect(next.tableGames.map(({ id, status }) => [id, status])).toEqual([
    ['of me', 'closed'],
    ['next', 'invited'],
  ]);
});
