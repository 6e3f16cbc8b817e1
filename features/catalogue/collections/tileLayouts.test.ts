/*
 * Checks how `brickRows` and `dailyRows` spread tiles over rows, by order and by width.
 */
import { brickRows, dailyRows, TILE_GAP } from './tileLayouts';

test.each([
  ['abcde', ['ace', 'bd']],
  ['abcd', ['acd', 'b']],
  ['ab', ['a', 'b']],
  ['a', ['a']],
])('the bricks %s lie as %j, and end flush', (letters, expected) => {
  // The titles grow by six letters each (1, 7, 13 and so on), so the bricks differ in width.
  const rows = brickRows(
    [...letters].map((letter, place) => ({ title: letter.repeat(6 * place + 1) })),
    1.25,
  );
  expect(rows.map((row) => row.map(({ item }) => item.title[0]).join(''))).toEqual(expected);
  // Each brick adds one gap, the last one too, so every end is shifted equally and the comparison
  // holds.
  const ends = rows.map((row) => row.reduce((end, { width }) => end + width + TILE_GAP, 0));
  expect(Math.min(...ends)).toBeCloseTo(Math.max(...ends));
});

test('the leading collections that there are open the daily grid, whatever the ranking says', () => {
  const entries = ['x', 'check-in-stories', 'y', 'z', 'daily-mood', 'w'].map((id) => ({ id }));
  expect(dailyRows(entries, 699).map((row) => row.map(({ id }) => id))).toEqual([
    ['daily-mood', 'check-in-stories', 'x'],
    ['y', 'z'],
    ['w'],
  ]);
  // At 700 all six entries fit in one row; at 699 they took three.
  expect(dailyRows(entries, 700)).toHaveLength(1);
});
