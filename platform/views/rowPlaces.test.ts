/*
 * Checks the list's geometry with rows named by single letters, newest first and 100 high, so that
 * row `n` starts at offset `n * 100`.
 */
import { carriedRange, nextRange, placeRows, shiftAt } from './rowPlaces';

const heights = new Map([...'abcdefghijklmnopqrstuvwxyz'].map((id) => [id, 100]));
const places = (ids: string) => placeRows([...ids], heights, 0);
const rows = (ids: string) => [...ids].map((id) => ({ id }));

test.each([
  ['an older page', 'cdefgh', 0],
  ['two new rows', 'abcdef', 200],
  ['a row below it deleted', 'def', -100],
  ['its own deletion', 'cdf', -100],
  ['another history', 'xyz', 0],
])('the row in view is moved by %s', (_name, after, shift) => {
  // Offset 250 lies in `e`, whose upper edge is at 300. Two newer rows raise it to 500, hence 200.
  // Without `e`, `f` counts: from 400 to 300.
  expect(shiftAt(places('cdef'), places(after), 250)).toBe(shift);
});

test('a row that turns out higher than was guessed moves nothing above it', () => {
  // The guess is 56, so the upper edge of `a` goes from 56 to 100.
  expect(shiftAt(placeRows([...'ab'], new Map(), 0), places('ab'), 50)).toBe(44);
});

test('the window grows by batches, and starts anew where the reader has jumped to', () => {
  const all = places('abcdefghijklmnopqrstuvwxyz');
  expect(nextRange(all, { first: 0, last: 7 }, 0, 600, 5)).toEqual({ first: 0, last: 13 });
  expect(nextRange(all, { first: 0, last: 7 }, 2000, 300, 5)).toEqual({ first: 20, last: 23 });
});

test('the window follows the reader some rows at a time', () => {
  const all = places('abcdefghijklmnopqrstuvwxyz');
  const drawn = { first: 2, last: 22 };
  // `toBe` demands the same object, which tells the caller that nothing changes.
  expect(nextRange(all, drawn, 1100, 400, 5)).toBe(drawn);
  expect(nextRange(all, drawn, 1200, 400, 5)).toEqual({ first: 4, last: 24 });
});

test('the drawn rows stay drawn when others come below them', () => {
  const drawn = { first: 0, last: 1 };
  expect(carriedRange(drawn, rows('xyz'), rows('axyz'))).toEqual({ first: 0, last: 2 });
  // Eight new rows exceed `ROW_BATCH`, so they aren't added to the range.
  expect(carriedRange(drawn, rows('xyz'), rows('abcdefghxyz'))).toEqual({ first: 8, last: 9 });
});
