/*
 * Passes each pair of values to `sameContent` in both directions, because the answer must not
 * depend on which argument comes first.
 */
import { sameContent } from './sameContent';

test.each([
  [{ a: 1, b: { c: [1, null] } }, { b: { c: [1, null] }, a: 1, d: undefined }, true],
  [{ a: null }, {}, false],
  [[1], { 0: 1 }, false],
  [[1], [1, 2], false],
  [{}, { constructor: Object }, false],
  ['1', 1, false],
  [null, {}, false],
])('compares %j with %j', (a, b, same) => {
  expect(sameContent(a, b)).toBe(same);
  expect(sameContent(b, a)).toBe(same);
});
