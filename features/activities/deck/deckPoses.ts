import { clamp } from '@/domain/base/numbers';
import { fullTravel, stackProgress } from './cardMotion';
import type { Side } from './deckDrag';

// How the cards of a stack lie. There are three places: the front, the near one (9 points lower, turned to the left)
// and the rear one (18 points lower, turned to the right). Each swipe shifts every card by one place.

/** The state of the deck in one frame of its animation. */
export type DeckFrame = { x: number; y: number; width: number; rear: Side; reduced: boolean };

/** In degrees for each point that a card has moved sideways. */
const TILT = 0.012;

function pose(x: number, y: number, degrees: number, scale: number) {
  'worklet';
  return [{ translateX: x }, { translateY: y }, { rotate: `${degrees}deg` }, { scale }];
}

/** The front card follows the finger, or sinks into the stack while the previous card `returns` over it. */
export function frontPose({ x, y, width, reduced }: DeckFrame, returns: boolean) {
  'worklet';
  if (!returns) return { transform: pose(x, y, reduced ? 0 : clamp(TILT * x, -7, 7), 1) };
  const sunk = clamp(x / fullTravel(width), 0, 1);
  return { transform: pose(0, 9 * sunk, reduced ? 0 : -3 * sunk, 1 - 0.02 * sunk) };
}

/** The previous card comes back from the left, tilted and raised, and lies straight at the end. */
export function returningPose({ x, width, rear, reduced }: DeckFrame, height: number) {
  'worklet';
  const travel = fullTravel(width);
  // While invisible, this card waits beside the deck. Over the front card, it would keep a browser from scrolling the
  // front card's text.
  const landed = rear !== -1 ? 0 : reduced ? 1 : clamp(x / travel, 0, 1);
  const away = 1 - landed;
  const offset = -away * travel;
  return {
    opacity: rear === -1 ? 1 : 0,
    transform: pose(offset, -Math.min(56, 0.14 * height) * away, clamp(TILT * offset, -7, 0), 1),
  };
}

/** The next card, right behind the front one. If no stack shows (`count` is 0), it fades in as the front card moves. */
export function nearPose({ x, y, width, rear, reduced }: DeckFrame, count: number) {
  'worklet';
  const p = stackProgress(x, y, width);
  return {
    opacity: count === 0 ? p : 1,
    transform:
      rear === -1
        ? pose(0, 9 + 9 * p, reduced ? -3 : -3 + 6 * p, 0.98 - 0.04 * p)
        : pose(0, 9 * (1 - p), reduced ? -3 : -3 * (1 - p), 0.98 + 0.02 * p),
  };
}

export function nextWordsPose({ x, y, width, rear }: DeckFrame) {
  'worklet';
  return { opacity: rear === 1 ? clamp((stackProgress(x, y, width) - 0.24) / 0.76, 0, 1) : 0 };
}

export function rearPose({ x, y, width, rear, reduced }: DeckFrame) {
  'worklet';
  const p = stackProgress(x, y, width);
  if (rear === -1) return { opacity: 1 - p, transform: pose(0, 18, 3, 0.94) };
  return { opacity: 1, transform: pose(0, 18 - 9 * p, reduced ? 3 : 3 - 6 * p, 0.94 + 0.04 * p) };
}

/** The third of the following cards. It fades in at the rear of the stack while the front card moves away. */
export function farPose({ x, y, width, rear }: DeckFrame) {
  'worklet';
  return { opacity: rear === -1 ? 0 : stackProgress(x, y, width), transform: pose(0, 18, 3, 0.94) };
}
