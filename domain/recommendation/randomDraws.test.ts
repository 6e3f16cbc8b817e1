/*
 * Feeds the drawing functions fixed numbers, to pin down which item each draw leads to and how
 * many draws are taken.
 */
import { randomIndex, shuffled, weightedRecommendationPick } from './randomDraws';

const draws = (...numbers: number[]) => {
  // A draw too many gives NaN, which spoils the result instead of passing unnoticed.
  const random = jest.fn(() => numbers.shift() ?? Number.NaN);
  return random;
};

test('an index is always one of the list', () => {
  expect([-1, 0, 0.5, 0.99, 1].map((draw) => randomIndex(3, () => draw))).toEqual([0, 0, 1, 2, 2]);
});

test('a shuffle goes from the end and takes one draw less than there are items', () => {
  const random = draws(0, 0.4, 0.9);
  // The swaps are d with a, then c with b; the last draw leaves c in place.
  expect(shuffled(['a', 'b', 'c', 'd'], random)).toEqual(['d', 'c', 'b', 'a']);
  expect(random).toHaveBeenCalledTimes(3);
  expect(shuffled([], random)).toEqual([]);
});

test('a weighted pick', () => {
  const weights = { a: 0, b: 1, c: 3 };
  const pick = (draw: number) =>
    weightedRecommendationPick(['a', 'b', 'c'] as const, (item) => weights[item], draws(draw));
  // The weights add up to 4, so `b` covers draws below 0.25 and `c` the rest; `a` with weight 0 is
  // never reached.
  expect([0, 0.24, 0.25, 1].map(pick)).toEqual(['b', 'b', 'c', 'c']);
  expect(weightedRecommendationPick(['a', 'b'], () => 0, draws(0))).toBe('b');
});
