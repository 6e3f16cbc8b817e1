import { type DeviceTime, deviceNow, timeSince } from '@/domain/base/clocks';
import { isAtEdge } from '@/host/tabs/edgeSwipe';

// This file tells what a touch on a message means. `dx` is positive to the right, and `dy` downwards.

export const MESSAGE_HOLD_MS = 420;
/** A finger that has moved by fewer points than this counts as resting. */
const SLOP = 10;

export type SwipeAction = 'reply' | 'menu';

const isSideways = (dx: number, dy: number) => Math.abs(dx) > 1.5 * Math.abs(dy);

export const shouldCaptureMessageGesture = (dx: number, dy: number): boolean =>
  Math.abs(dx) >= SLOP && isSideways(dx, dy);

export function messageSwipeAction(dx: number, dy: number): SwipeAction | undefined {
  if (!isSideways(dx, dy)) return undefined;
  return dx >= 40 ? 'reply' : dx <= -22 ? 'menu' : undefined;
}

export function messageHoldAction(dx: number, dy: number, elapsed: number): 'menu' | undefined {
  return elapsed >= MESSAGE_HOLD_MS && Math.abs(dx) < SLOP && Math.abs(dy) < SLOP ? 'menu' : undefined;
}

export type Finger = { pageX: number; pageY: number; touches?: { length: number } };

export type TouchedMessage = {
  onReply(): void;
  onMenu(): void;
  onActive(active: boolean): void;
  haptic(): void;
  /** Turns on or off the light that shows that the message is touched. */
  light(lit: boolean): void;
  drag(offset: number, armed?: SwipeAction): void;
  slideBack(): void;
};

type Touch = {
  x: number;
  y: number;
  at: DeviceTime;
  active: boolean;
  /** A finger that goes to the left from the edge of the screen pushes the whole dialogue away, and no message. */
  atEdge?: boolean;
  horizontal?: boolean;
  vertical?: boolean;
  /** The phone has already vibrated during this touch. It does so only once. */
  signalled?: boolean;
  menuShown?: boolean;
};

/** Follows the touches on one message, to tell whether a finger holds it, swipes it sideways or scrolls the list. */
export function createMessageTouches(message: () => TouchedMessage) {
  let touch: Touch = { x: 0, y: 0, at: deviceNow(), active: false };
  let hold: ReturnType<typeof setTimeout> | undefined;

  const travel = ({ pageX, pageY }: Finger) => [pageX - touch.x, pageY - touch.y] as const;
  const swipe = (dx: number, dy: number) => (touch.atEdge && dx < 0 ? undefined : messageSwipeAction(dx, dy));
  const isAlone = ({ touches }: Finger) => (touches?.length ?? 1) <= 1;

  function finish(): void {
    clearTimeout(hold);
    if (!touch.active) return;
    touch.active = false;
    message().light(false);
    message().onActive(false);
    if (touch.horizontal) message().slideBack();
  }

  function held(): void {
    touch.signalled = touch.menuShown = true;
    message().onMenu();
  }

  return {
    finish,
    menuShown: () => Boolean(touch.menuShown),

    /** @param fromEdge how far from the right edge of the screen the finger has come down */
    start(finger: Finger, fromEdge: number): void {
      finish();
      if (!isAlone(finger)) return;
      touch = { x: finger.pageX, y: finger.pageY, at: deviceNow(), active: true, atEdge: isAtEdge(fromEdge) };
      message().drag(0);
      message().light(true);
      message().onActive(true);
      hold = setTimeout(held, MESSAGE_HOLD_MS);
    },

    /** Whether the touch is a sideways swipe. If so, the list and the controls in the message don't get it any more. */
    claims(finger: Finger): boolean {
      if (!isAlone(finger)) finish();
      if (!touch.active || touch.vertical) return false;
      const [dx, dy] = travel(finger);
      touch.vertical = Math.abs(dy) >= SLOP && Math.abs(dy) > Math.abs(dx);
      if (touch.vertical) message().light(false);
      else if (shouldCaptureMessageGesture(dx, dy)) touch.horizontal = true;
      if (touch.vertical || touch.horizontal) clearTimeout(hold);
      return Boolean(touch.horizontal);
    },

    move(finger: Finger): void {
      if (!isAlone(finger)) finish();
      if (!touch.active) return;
      const [dx, dy] = travel(finger);
      const armed = swipe(dx, dy);
      message().drag(Math.max(touch.atEdge ? 0 : -40, Math.min(64, dx)), armed);
      if (!armed || touch.signalled) return;
      touch.signalled = true;
      message().haptic();
    },

    release(finger: Finger): void {
      const action = touch.active ? swipe(...travel(finger)) : undefined;
      finish();
      if (action === 'reply') message().onReply();
      else if (action === 'menu' && !touch.menuShown) message().onMenu();
    },

    /** The end of a touch that was no swipe. If a busy phone is late with the timer of a hold, the menu opens now. */
    endHold(finger: Finger): void {
      if (!touch.active || touch.horizontal) return;
      const late =
        !touch.menuShown && !touch.vertical && messageHoldAction(...travel(finger), timeSince(touch.at));
      finish();
      if (late) held();
    },

    /** The mouse has left the message. The release of its button won't be reported here, so the touch ends now. */
    lose(): void {
      if (!touch.horizontal) finish();
    },
  };
}
