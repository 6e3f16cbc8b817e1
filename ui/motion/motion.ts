import { ReduceMotion, type SharedValue, withTiming } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';

/**
 * Fast at first, and ever slower towards the end. In a browser, `time` may be below 0 in the first frame: without the
 * lower bound, the animation would begin with a leap backwards.
 */
function ease(time: number): number {
  'worklet';
  return 1 - (1 - Math.max(0, time)) ** 3;
}

/** Durations in milliseconds. */
export const motion = {
  pressIn: 85,
  pressOut: 160,
  /** The easing of every animation that takes a fixed time. */
  ease,
} as const;

/**
 * The settings of an animation, for `withTiming`. Ask `useReducedMotion` first whether there should be one: the
 * animation library reads the system's setting only when the application starts.
 */
export function timed(duration: number) {
  'worklet';
  return { duration, easing: motion.ease, reduceMotion: ReduceMotion.Never };
}

/**
 * An easing with the movement of a spring (stiffness 320, damping 30, mass 0.8), for an animation of 400 ms. The
 * library's own spring isn't used, since in a browser it may begin with a leap backwards.
 */
function settle(time: number): number {
  'worklet';
  const seconds = 0.4 * Math.max(0, time);
  const swing = Math.cos(6.96 * seconds) + 2.694 * Math.sin(6.96 * seconds);
  return 1 - Math.exp(-18.75 * seconds) * swing;
}

/**
 * The platform may never report the end of an animation. So a spring counts as arrived after `SPRING_LIMIT` ms, and any
 * other animation `TIMED_GRACE` ms after its duration.
 */
const SPRING_LIMIT = 700;
const TIMED_GRACE = 120;

/**
 * Moves the value to its end and then calls `done`, once, even where the platform never reports the end of the
 * animation. The returned function prevents the call of `done`, but doesn't stop the animation.
 */
export function screenAnimation(
  value: SharedValue<number>,
  end: number,
  duration: number,
  done?: () => void,
  spring = false,
): () => void {
  let over = false;
  const complete = () => {
    if (over) return;
    over = true;
    clearTimeout(watchdog);
    value.set(end);
    done?.();
  };
  const watchdog = setTimeout(complete, spring ? SPRING_LIMIT : duration + TIMED_GRACE);
  const arrive = (undisturbed?: boolean) => {
    'worklet';
    if (undisturbed) scheduleOnRN(complete);
  };
  const course = spring ? { ...timed(400), easing: settle } : timed(duration);
  value.set(withTiming(end, course, arrive));
  return () => {
    over = true;
    clearTimeout(watchdog);
  };
}
