/*
 * Pins the thresholds on both sides, since each comparison there is strict.
 */
import { shouldCloseSheet, shouldStartSheetSwipe } from './sheetRules';

test('a clearly downward movement starts a drag, from the content only at its top', () => {
  expect(shouldStartSheetSwipe(10, 15, 0)).toBe(true);
  // Sideways counts 1.4 times: 11 gives 15.4, more than 15, while 10 gives 14.
  expect(shouldStartSheetSwipe(-11, 15, 0)).toBe(false);
  expect(shouldStartSheetSwipe(0, 14, 0)).toBe(false);
  expect(shouldStartSheetSwipe(0, 15, 1)).toBe(true);
  expect(shouldStartSheetSwipe(0, 15, 2)).toBe(false);
  expect(shouldStartSheetSwipe(0, 15, 2, true)).toBe(true);
});

test('letting go closes after a long way, or after a short one at speed', () => {
  expect(shouldCloseSheet(101, 0)).toBe(true);
  expect(shouldCloseSheet(100, 0)).toBe(false);
  expect(shouldCloseSheet(27, 0.66)).toBe(true);
  expect(shouldCloseSheet(27, 0.6)).toBe(false);
  // Speed alone isn't enough: the drag must pass 26 points.
  expect(shouldCloseSheet(26, 2)).toBe(false);
});
