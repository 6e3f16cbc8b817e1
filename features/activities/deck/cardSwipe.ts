import { clamp } from '@/domain/base/numbers';

// What a drag of a card means. Distances count from where the finger came down, to the right and downwards;
// speeds are in points a millisecond. A card is `scrollable` while its text is longer than its face.

/** To the next card, or back to the previous one. */
export type CardDirection = 1 | -1;

export type Offset = { x: number; y: number };

/** How far up a card has to be pulled so that it leaves. */
export const BROWSE_PULL_THRESHOLD = 92;

const DEAD_ZONE = 12;

/** Null for a drag that is still too short, or goes mainly downwards. */
export function activityCardSwipeAxis(dx: number, dy: number): 'horizontal' | 'up' | null {
  'worklet';
  if (Math.abs(dx) > DEAD_ZONE && Math.abs(dx) >= Math.abs(dy)) return 'horizontal';
  return dy < -DEAD_ZONE && -dy > Math.abs(dx) ? 'up' : null;
}

/** Whether a drag moves the card. If its text scrolls, only a clearly horizontal drag does. Others scroll the text. */
export function shouldActivityCardSwipe(dx: number, dy: number, scrollable = false): boolean {
  'worklet';
  const axis = activityCardSwipeAxis(dx, dy);
  return scrollable ? axis === 'horizontal' && Math.abs(dx) > 1.5 * Math.abs(dy) : axis !== null;
}

/** How far sideways a card of this width has to be pulled so that it leaves. */
export function sidewaysThreshold(width: number): number {
  'worklet';
  return Math.min(90, 0.28 * width);
}

/** Whether the card leaves when the finger lets go of it here. Otherwise it springs back. */
export function commitActivityCardSwipe(dx: number, dy: number, width: number, scrollable = false): boolean {
  'worklet';
  if (!shouldActivityCardSwipe(dx, dy, scrollable)) return false;
  return activityCardSwipeAxis(dx, dy) === 'up'
    ? -dy >= BROWSE_PULL_THRESHOLD
    : Math.abs(dx) >= sidewaysThreshold(width);
}

/** A swipe to the right brings the previous card back; one to the left or upwards leads to the next. */
export function activityCardDirection(dx: number, dy: number, scrollable = false): CardDirection | 0 {
  'worklet';
  if (!shouldActivityCardSwipe(dx, dy, scrollable)) return 0;
  return activityCardSwipeAxis(dx, dy) === 'horizontal' && dx > 0 ? -1 : 1;
}

/** Where a thrown card flies to: out of the deck sideways or upwards, with a drift in the direction of the finger. */
export function activityCardExit(
  dx: number,
  dy: number,
  vx: number,
  vy: number,
  width: number,
  height: number,
): Offset {
  'worklet';
  const up = activityCardSwipeAxis(dx, dy) === 'up';
  const travel = (up ? height : width) + 80;
  const along = Math.max(40, Math.abs(up ? dy : dx));
  const across = (up ? dx : dy) + clamp(up ? vx : vy, -2, 2) * 60;
  const drift = clamp(across / along, -0.95, 0.95) * travel;
  return up ? { x: drift, y: -travel } : { x: Math.sign(dx) * travel, y: drift };
}

/** Whether a drag is clearly vertical, and so a pull to the next or previous card. */
export function shouldBrowseSwipe(dx: number, dy: number): boolean {
  'worklet';
  return Math.abs(dy) > DEAD_ZONE && Math.abs(dy) > 1.4 * Math.abs(dx);
}

/**
 * A pull upwards leads to the next card, one downwards to the previous. `threshold` changes only how far down the pull
 * has to go.
 */
export function browsePullDirection(dx: number, dy: number, threshold?: number): CardDirection | 0 {
  'worklet';
  if (!shouldBrowseSwipe(dx, dy)) return 0;
  if (dy < 0) return -dy >= BROWSE_PULL_THRESHOLD ? 1 : 0;
  return dy >= (threshold ?? BROWSE_PULL_THRESHOLD) ? -1 : 0;
}
