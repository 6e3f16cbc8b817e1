import {
  Easing,
  ReduceMotion,
  type SharedValue,
  type WithSpringConfig,
  withSpring,
  withTiming,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';

/** Durations in milliseconds. */
export const motion = {
  pressIn: 85,
  pressOut: 160,
  /** The easing of every animation that takes a fixed time. */
  ease: Easing.out(Easing.cubic),
} as const;

/**
 * For `withTiming`. Whoever animates asks `useReducedMotion` first: the animation library's own idea of the
 * setting is as old as the start of the application.
 */
export function timed(duration: number) {
  return { duration, easing: motion.ease, reduceMotion: ReduceMotion.Never };
}

/** For `withSpring`: what a finger has let go of comes to rest without passing its place. */
export const settling: WithSpringConfig = {
  stiffness: 320,
  damping: 30,
  mass: 0.8,
  overshootClamping: true,
  reduceMotion: ReduceMotion.Never,
};

/** How long a spring may take before it counts as arrived. */
const SPRING_LIMIT = 700;
const TIMED_GRACE = 120;

/**
 * Moves the value to its end and then calls `done`, once, even where the platform never reports the end of the
 * animation. The returned function takes that call back; it doesn't stop the value.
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
    value.value = end;
    done?.();
  };
  const watchdog = setTimeout(complete, spring ? SPRING_LIMIT : duration + TIMED_GRACE);
  const arrive = (undisturbed?: boolean) => {
    'worklet';
    if (undisturbed) scheduleOnRN(complete);
  };
  value.value = spring ? withSpring(end, settling, arrive) : withTiming(end, timed(duration), arrive);
  return () => {
    over = true;
    clearTimeout(watchdog);
  };
}
