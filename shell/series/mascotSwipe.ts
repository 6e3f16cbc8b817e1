import { uptime } from '@/domain/base/clocks';

/** `dx` and `dy` are in points, `vy` in points a millisecond. Down is positive. */
type Finger = { dx: number; dy: number; vy: number; numberActiveTouches: number };

/** Milliseconds after a swipe in which taps don't count: the finger that ends the swipe may also press the mascot. */
const QUIET = 350;

/** Swiping the floating mascot down and away. */
export function createMascotSwipe(onDismiss: () => void) {
  let quietUntil = 0;
  /** How far the finger had come when the swipe was recognised: from then on `dy` counts from 0 again. */
  let lead = 0;
  let swiped = false;

  return {
    claims({ dx, dy, numberActiveTouches }: Finger): boolean {
      const claimed = numberActiveTouches === 1 && dy > 8 && dy > 1.2 * Math.abs(dx);
      if (claimed && quietUntil !== Infinity) lead = dy;
      return claimed;
    },
    begin(): void {
      quietUntil = Infinity;
    },
    /** @param finger missing when something else has taken over the touch */
    end(finger?: Finger): void {
      quietUntil = uptime() + QUIET;
      if (!finger) return;
      const travel = lead + finger.dy;
      swiped = travel >= 32 || (travel >= 12 && finger.vy > 0.65);
      if (swiped) onDismiss();
    },
    holdsTapsBack: () => uptime() < quietUntil,
    /** Whether the last swipe has sent the mascot away. Asked again, it answers false until the next one. */
    takeSwipe(): boolean {
      const answer = swiped;
      swiped = false;
      return answer;
    },
  };
}
