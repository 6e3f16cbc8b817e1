/*
 * Checks widths and margins for bottom sheets, full screens and portrait screens, without insets
 * except in the last test.
 */
import { sheetGeometry } from './sheetGeometry';

const insets = { top: 0, right: 0, bottom: 0, left: 0 };

function geometry(width: number, kind: { full: boolean; portrait?: boolean }) {
  return sheetGeometry({ portrait: false, ...kind, window: { width, height: 800 }, insets });
}

test('a bottom sheet fills a phone, and stays a column on a wide screen', () => {
  // At least 28 points stay free above: 800 - 28 = 772.
  expect(geometry(400, { full: false })).toMatchObject({ width: 400, maxHeight: 772 });
  expect(geometry(900, { full: false })).toMatchObject({ width: 560 });
});

test('a full screen keeps its text readable', () => {
  expect(geometry(390, { full: true })).toMatchObject({ width: 390, headerSides: 18, contentSides: 18 });
  expect(geometry(1200, { full: true })).toMatchObject({ width: 1200, headerSides: 200, contentSides: 200 });
  const portrait = geometry(1200, { full: true, portrait: true });
  // Portrait has no gutter, so the separate minimums of 16 and 18 show.
  expect(portrait).toMatchObject({ width: 480, headerSides: 16, contentSides: 18 });
});

test('a notch on one side moves the content in from both', () => {
  const window = { width: 800, height: 390 };
  const held = sheetGeometry({ full: true, portrait: false, window, insets: { ...insets, left: 44 } });
  // The larger side inset counts for both sides: 44 + 16 = 60.
  expect(held.contentSides).toBe(60);
});
