import { activityDragTranslation, fullTravel, RESISTANCE } from './cardMotion';
import {
  activityCardDirection,
  activityCardExit,
  type CardDirection,
  commitActivityCardSwipe,
  type Offset,
  sidewaysThreshold,
} from './cardSwipe';

// How a deck moves while a finger drags its front card, and which card it shows when the finger lets go.

/** The next card (1), the previous one (-1), or none. */
export type Side = CardDirection | 0;

export type DeckRules = {
  /** The following cards lie as a stack under the front one. */
  stacked: boolean;
  scrollable: boolean;
  canPrevious: boolean;
  canNext: boolean;
  dragOnly: boolean;
  height: number;
};

/** A finger that has moved no further than this is tapping, not dragging. */
export const TAP_SLOP = 7;

export function hasCard(deck: Pick<DeckRules, 'canPrevious' | 'canNext'>, side: Side): boolean {
  'worklet';
  return side === 1 ? deck.canNext : side === -1 && deck.canPrevious;
}

/** Whether a drag may bring the previous card back: not once it has begun to lift the front card off the stack. */
function freeToTheRight(deck: DeckRules, mode: Side): boolean {
  'worklet';
  return deck.canPrevious && !(deck.stacked && mode === 1);
}

/**
 * How far a finger would have to drag the card to bring it to `x`, `y`. If a finger catches a moving card there, the
 * drag counts from this distance, so that the card doesn't jump.
 */
export function grabOffset(deck: DeckRules, mode: Side, x: number, y: number): Offset {
  'worklet';
  const free = x > 0 ? freeToTheRight(deck, mode) : deck.canNext;
  return { x: free ? x : x / RESISTANCE, y: y <= 0 && deck.canNext ? y : y / RESISTANCE };
}

/**
 * The state of a drag after the finger has moved. `rear` is the neighbour that is being revealed. `mode` is 0 unless
 * the deck is stacked. There it is fixed once for the whole drag: -1 if the previous card comes back, and else 1.
 */
export function followFinger(deck: DeckRules, modeSoFar: Side, rearSoFar: Side, dx: number, dy: number) {
  'worklet';
  const horizontal = Math.abs(dx) > 0.8 * Math.abs(dy);
  let mode = modeSoFar;
  if (deck.stacked && mode === 0 && Math.hypot(dx, dy) > TAP_SLOP) {
    mode = horizontal && dx > 0 && deck.canPrevious ? -1 : 1;
  }

  let requested: Side = 0;
  if (horizontal && Math.abs(dx) > TAP_SLOP) requested = dx > 0 ? -1 : 1;
  else if (!deck.scrollable && dy < -TAP_SLOP) requested = 1;

  let rear = rearSoFar;
  if (deck.stacked && mode !== 0) rear = mode;
  else if (requested !== 0) rear = hasCard(deck, requested) ? requested : 0;

  const { x, y } = activityDragTranslation(dx, dy, freeToTheRight(deck, mode), deck.canNext);
  return { mode, rear, x, y };
}

/** To which neighbour the deck moves when the finger lets go of the card here. 0: the card springs back. */
export function committedSide(deck: DeckRules, mode: Side, dx: number, dy: number, width: number): Side {
  'worklet';
  const swiped = activityCardDirection(dx, dy, deck.scrollable);
  const unfixed = dx > 0 && dx > Math.abs(dy) && deck.canPrevious ? -1 : 1;
  const side = deck.stacked ? mode || unfixed : swiped;
  if (deck.dragOnly || !hasCard(deck, side)) return 0;
  const farEnough =
    deck.stacked && side === -1
      ? dx >= sidewaysThreshold(width)
      : swiped === side && commitActivityCardSwipe(dx, dy, width, deck.scrollable);
  return farEnough ? side : 0;
}

/**
 * The direction of a swipe that began while a card was still leaving, and so is meant for the next card. When the next
 * card appears, the gesture may be cancelled under the finger (`ended` is false). Then even a short swipe counts.
 */
export function lateSide(deck: DeckRules, dx: number, dy: number, width: number, ended: boolean): Side {
  'worklet';
  const farEnough = !ended || commitActivityCardSwipe(dx, dy, width, deck.scrollable);
  return farEnough ? activityCardDirection(dx, dy, deck.scrollable) : 0;
}

/** The offset to which the deck is animated while the front card leaves, or while the previous one comes back. */
export function leaveTarget(deck: DeckRules, side: CardDirection, way: Offset, speed: Offset, width: number) {
  'worklet';
  const travel = fullTravel(width);
  if (deck.stacked) {
    if (side === -1) return { x: travel, y: 0 };
    const stretch = Math.hypot(travel, fullTravel(deck.height)) / Math.max(1, Math.hypot(way.x, way.y));
    return { x: way.x * stretch, y: way.y * stretch };
  }
  const shown = activityDragTranslation(way.x, way.y, deck.canPrevious, deck.canNext);
  const exit = activityCardExit(shown.x, shown.y, speed.x, speed.y, width, deck.height);
  const stretch = Math.max(1, travel / Math.max(Math.abs(exit.x), -exit.y));
  return { x: exit.x * stretch, y: exit.y * stretch };
}
