/*
 * Checks the layout arithmetic around the widths where its limits take effect.
 */
import { gameColumns, needsPortrait, pageGutter } from './tokens';

// At 720, (688 + 12) / 232 gives just over 3. Scale 1.3 raises the divisor to 298, which leaves 2,
// while 0.8 counts as 1.
test.each([
  [390, 1, 2],
  [720, 1, 3],
  [720, 1.3, 2],
  [720, 0.8, 3],
  [1000, 1, 4],
  [1600, 1, 4],
])('a window of %d at font scale %d has %d columns of games', (width, fontScale, columns) => {
  expect(gameColumns(width, fontScale)).toBe(columns);
});

test('page margins grow only beyond the widest column', () => {
  // At 1152, (1152 - 1120) / 2 is exactly the minimum of 16.
  expect([390, 1152, 1400].map(pageGutter)).toEqual([16, 16, 140]);
});

test('only a low window that is wider than high asks to be turned', () => {
  expect(needsPortrait(800, 400)).toBe(true);
  expect(needsPortrait(800, 600)).toBe(false);
  expect(needsPortrait(500, 500)).toBe(false);
});
