/*
 * Runs the board's actions on a whole pair state and checks both the order of covers and where
 * they lie. Where an action has nothing to change, the tests ask for the very same state object,
 * not just an equal one.
 */
import type { PairState } from '@/domain/records/pairState';
import type { Wish } from '@/domain/records/wishes';
import { pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';
import { restoreWishBoard } from './wishBoard';

const wish = (id: string, imageKey = 'city'): Wish => ({
  id,
  title: id,
  subtitle: '',
  category: '',
  imageKey,
  done: false,
});
/**
 * 'bare' has an empty image key and so no cover; it must never get onto the board.
 */
const wishes = [...['a', 'b', 'c', 'd', 'e', 'f'].map((id) => wish(id)), wish('bare', '')];
const at = (wishId: string, x: number, y: number) => ({ wishId, x, y, scale: 0.9, rotation: 0 });

const order = (state: PairState) => state.wishBoard.map(({ wishId }) => wishId).join('');

test('restoring keeps one place for each wish with a cover', () => {
  const stored = [
    null,
    { wishId: 'bare' },
    { wishId: 'a', x: 20, y: 0.5, more: 1 },
    { wishId: 'a' },
    { wishId: 'b' },
  ];
  const board = restoreWishBoard(stored, wishes);
  // x 20 is cut to 9, and the second 'a' is skipped. 'b' has no place of its own and is second on
  // the board, so it gets place 1: x = 0.18 + 0.32 = 0.5.
  expect(board).toEqual([at('a', 9, 0.5), at('b', 0.5, 0.18)]);
  expect(restoreWishBoard(board, wishes)).toEqual(board);
  expect(restoreWishBoard({}, wishes)).toEqual([]);
});

test('covers are added row by row', () => {
  const add = (...wishIds: unknown[]) => ({ type: 'WISH_BOARD_ADD', wishIds });
  const state = run(pairState({ wishes }), add('a', 'b', 'c', 'd'), add('bare', 'e', 'a', 'e', 7, 'f'));
  expect(order(state)).toBe('abcdef');
  // Skipped ids use up no place: 'e' gets place 4, in the middle of the second row, and 'f' place
  // 5. The sum for 'f' is written as the code reckons it, because `toEqual` allows no rounding
  // difference.
  expect(state.wishBoard.slice(4)).toEqual([at('e', 0.5, 0.5), at('f', 0.18 + 2 * 0.32, 0.5)]);
  expect(run(state, add('a', 'bare'), { type: 'WISH_BOARD_ADD' })).toBe(state);
});

test('what a person touches lies on top', () => {
  const place = (wishId: string, x: unknown = 0.2) => ({ type: 'WISH_BOARD_PLACE', wishId, x, y: 0.3 });
  const update = (wishId: string, patch: object) => ({ type: 'WISH_BOARD_UPDATE', wishId, patch });
  const placed = run(pairState({ wishes }), place('a'), place('b'));
  expect(placed.wishBoard).toEqual([at('a', 0.2, 0.3), at('b', 0.2, 0.3)]);
  // No cover, no such wish, a place that is no number, and a wish not on the board: none of these
  // may make a new state.
  expect(run(placed, place('bare'), place('x'), place('a', Number.NaN), update('c', {}))).toBe(placed);

  // 'b' is on top already and the patch holds its own values, so nothing differs.
  expect(run(placed, update('b', at('b', 0.2, 0.3)))).toBe(placed);
  const turned = run(placed, update('a', { rotation: 90 }));
  expect(order(turned)).toBe('ba');
  // Placed again it keeps its size and turn.
  expect(run(turned, place('b'), place('a', 0.7)).wishBoard[1]).toEqual({
    ...at('a', 0.7, 0.3),
    rotation: 90,
  });
  expect(order(run(turned, { type: 'WISH_BOARD_REMOVE', wishId: 'b' }))).toBe('a');
  expect(run(turned, { type: 'WISH_BOARD_REMOVE', wishId: 'c' })).toBe(turned);
});

test('the view is stored when it differs', () => {
  const look = { type: 'WISH_BOARD_VIEW', view: { x: 5, scale: 10 } };
  const state = run(pairState(), look);
  expect(state.wishBoardView).toEqual({ x: 3, y: 0, scale: 4 });
  // The second time, the limited view equals the stored one, although the action still asks for 5
  // and 10.
  expect(run(state, look)).toBe(state);
});
