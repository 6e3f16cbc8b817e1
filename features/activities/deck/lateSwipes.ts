import { type DeviceTime, deviceNow, timeSince } from '@/domain/base/clocks';
import type { CardDirection } from './cardSwipe';
import type { Side } from './deckDrag';

type Answer = (direction: CardDirection) => void;

/** In milliseconds. A swipe is forgotten if the next card takes longer than this to come to the front. */
const PATIENCE = 1000;

/**
 * Keeps the swipes that a quick finger makes while a card is still leaving, and hands them to the next card. That may
 * be in another deck, so all decks share this object.
 */
export const lateSwipes = createLateSwipes();

function createLateSwipes() {
  const swipes: { direction: CardDirection; at: DeviceTime }[] = [];
  let front: Answer | undefined;
  const hand = () => {
    while (front) {
      const swipe = swipes.shift();
      if (!swipe) return;
      if (timeSince(swipe.at) < PATIENCE) front(swipe.direction);
    }
  };
  return {
    add(side: Side) {
      if (side !== 0) swipes.push({ direction: side, at: deviceNow() });
      hand();
    },
    /** Called when a card has come to the front. `answer` is called for each waiting swipe, and for later ones. */
    turnTo(answer: Answer) {
      front = answer;
      hand();
    },
    /** Called when the front card begins to leave. Swipes now wait for the next one. */
    turnFrom() {
      front = undefined;
    },
  };
}
