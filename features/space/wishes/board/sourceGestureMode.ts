export type SourceGestureMode = 'pending' | 'drag' | 'scroll';

/** What a finger on a cover in the strip does: upwards it drags the cover, else it scrolls the strip. Decided once. */
export function sourceGestureMode(mode: SourceGestureMode, dx: number, dy: number): SourceGestureMode {
  if (mode !== 'pending') return mode;
  if (dy < -6 && Math.abs(dy) > 1.1 * Math.abs(dx)) return 'drag';
  const sideways = Math.abs(dx) > 6 && Math.abs(dx) > Math.abs(dy);
  return sideways || Math.hypot(dx, dy) > 12 ? 'scroll' : 'pending';
}
