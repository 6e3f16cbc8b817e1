/*
 * Tries the three steps of playing on one phone: telling whether an action is such a move,
 * deciding when the collected moves are due to be sent, and applying a batch. The tests share one
 * state with games that differ in owner and mode. The batch test passes a simple reducer of its
 * own, so no game rules are involved.
 */
import type { PairState } from '@/domain/records/pairState';
import type { StoreAction } from './actions';
import { initialState } from './initialState';
import { isLocalGameAction, localGameCheckpoint, reduceLocalGames } from './localGames';

/**
 * The games have just the fields that these tests need, hence the cast.
 */
const state = {
  ...initialState,
  guessGames: [
    { id: 'own', first: 'me' },
    { id: 'theirs', first: 'partner', mode: 'one-device' },
    { id: 'apart', first: 'me', mode: 'two-devices' },
  ],
  tableGames: [
    { id: 'own', owner: 'me', mode: 'one-device', tic: { result: null } },
    { id: 'won', owner: 'me', mode: 'one-device', tic: { result: 'X' } },
    { id: 'theirs', owner: 'partner', mode: 'one-device' },
    { id: 'apart', owner: 'me', mode: 'two-devices' },
  ],
} as unknown as PairState;

// A missing mode counts as one-device for a guessing game, both at the start and in the stored
// game `own`, but not for a table game.
test.each([
  [{ type: 'GUESS_START', id: 'new' }, true],
  [{ type: 'GUESS_START', id: 'new', mode: 'two-devices' }, false],
  [{ type: 'TABLE_GAME_START', id: 'new' }, false],
  [{ type: 'TABLE_GAME_START', id: 'new', mode: 'one-device' }, true],
  [{ type: 'GUESS_NEXT', id: 'own' }, true],
  [{ type: 'GUESS_NEXT', id: 'theirs' }, false],
  [{ type: 'GUESS_NEXT', id: 'apart' }, false],
  [{ type: 'GUESS_JOIN', id: 'own' }, false],
  [{ type: 'TABLE_GAME_MOVE', id: 'own' }, true],
  [{ type: 'TABLE_GAME_MOVE', id: 'theirs' }, false],
  [{ type: 'TABLE_GAME_MOVE', id: 'apart' }, false],
  [{ type: 'TABLE_GAME_JOIN', id: 'own' }, false],
  [{ type: 'TABLE_GAME_OF_A_LATER_VERSION', id: 'own' }, true],
  [{ type: 'MESSAGE', id: 'own' }, false],
  [{}, false],
  [undefined, false],
])('%j belongs to a game on this phone: %s', (action, local) => {
  expect(isLocalGameAction(state, action as StoreAction)).toBe(local);
});

test.each([
  [{ type: 'TABLE_GAME_MOVE', id: 'own' }, false],
  [{ type: 'TABLE_GAME_MOVE', id: 'won' }, true],
  [{ type: 'TABLE_GAME_ALIAS', move: 'correct' }, false],
  [{ type: 'TABLE_GAME_ALIAS', move: 'next' }, true],
  [{ type: 'TABLE_GAME_WISH', move: 'buyout' }, true],
  [{ type: 'GUESS_CHOOSE', id: 'own' }, false],
  [{ type: 'GUESS_NEXT', id: 'own' }, true],
])('%j ends a batch: %s', (action, ends) => {
  expect(localGameCheckpoint(state, action as unknown as StoreAction)).toBe(ends);
});

test('a batch is taken as a whole or not at all', () => {
  const move: StoreAction = { type: 'GUESS_CLOSE', id: 'own' };
  // Leaves the games as they are, so the same `GUESS_CLOSE` remains a valid move a hundred times
  // over. Each move adds one point, which makes the difference in points the number of moves that
  // counted.
  const earn = (current: PairState) => ({ ...current, activityPoints: current.activityPoints + 1 });
  const points = (actions: StoreAction[]) =>
    reduceLocalGames(state, actions, earn).activityPoints - state.activityPoints;

  expect(points(Array(100).fill(move))).toBe(100);
  expect(points(Array(101).fill(move))).toBe(0);
  // The first move has already been applied when the second is refused; 0 instead of 1 shows that
  // it was dropped too.
  expect(points([move, { type: 'GUESS_CLOSE', id: 'theirs' }])).toBe(0);
  expect(reduceLocalGames(state, [], earn)).toBe(state);
  // Has an acceptable length but isn't an array, and looping over it would throw.
  expect(reduceLocalGames(state, { length: 1 } as never, earn)).toBe(state);
});
