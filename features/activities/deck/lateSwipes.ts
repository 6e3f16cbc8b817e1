import { type DeviceTime, deviceNow, timeSince } from '@/domain/base/clocks';
import type { CardDirection } from './cardSwipe';
import type { Side } from './deckDrag';

type Answer = (direction: CardDirection) => void;

/** A card that comes later than this answers to other swipes. */
const PATIENCE = 1000;

/**
 * What a quick finger swipes while a card is still leaving goes to the one that follows, which may be in another deck.
 * There is one finger and one card in front, so there is one of these.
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
    /** This card has come to the front. */
    turnTo(answer: Answer) {
      front = answer;
      hand();
    },
    /** It leaves. */
    turnFrom() {
      front = undefined;
    },
  };
}
