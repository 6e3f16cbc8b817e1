// When a finger takes hold of a bottom sheet, and when letting go closes it. Both run on the animation thread.

/** Whether a moving finger drags the sheet. Content that isn't scrolled to its top scrolls instead. */
export function shouldStartSheetSwipe(dx: number, dy: number, scrollY: number, fromHeader = false): boolean {
  'worklet';
  return (fromHeader || scrollY <= 1) && dy > 14 && dy > 1.4 * Math.abs(dx);
}

/** Whether a drag was far enough, or fast enough, to close the sheet. `vy` is in points per millisecond. */
export function shouldCloseSheet(dy: number, vy: number): boolean {
  'worklet';
  return dy > 100 || (dy > 26 && vy > 0.65);
}
