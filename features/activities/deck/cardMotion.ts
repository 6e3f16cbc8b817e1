import { clamp } from '@/domain/base/numbers';
import type { Offset } from './cardSwipe';

/** A card dragged towards a side without a neighbour moves only by this share of the finger's way. */
export const RESISTANCE = 0.25;

/** How far a card moves sideways until it is out of sight. */
export function fullTravel(width: number): number {
  'worklet';
  return width + 100;
}

/** How far a card has moved out of the way of its neighbour, from 0 to 1. */
export function stackProgress(x: number, y: number, width: number): number {
  'worklet';
  return clamp(Math.max(Math.abs(x), Math.abs(y)) / fullTravel(width), 0, 1);
}

/** How large a neighbouring card is drawn, and how clearly its text, once the front card has moved by `distance`. */
export function portalReveal(distance: number, width: number) {
  'worklet';
  const progress = clamp(distance / fullTravel(width), 0, 1);
  return { progress, scale: 0.06 + 0.94 * progress, textOpacity: clamp((progress - 0.68) / 0.32, 0, 1) };
}

function resisted(way: number): number {
  'worklet';
  return clamp(RESISTANCE * way, -48, 48);
}

/** Where a dragged card is drawn: under the finger, but held back towards a side without a neighbour. */
export function activityDragTranslation(
  dx: number,
  dy: number,
  canPrevious: boolean,
  canNext: boolean,
): Offset {
  'worklet';
  return {
    x: (dx > 0 ? canPrevious : canNext) ? dx : resisted(dx),
    y: dy <= 0 && canNext ? dy : resisted(dy),
  };
}
