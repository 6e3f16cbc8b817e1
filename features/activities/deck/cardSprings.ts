import { ReduceMotion, withSpring, withTiming } from 'react-native-reanimated';
import { timed } from '@/ui/motion/motion';

/** A spring that is damped so strongly that it doesn't pass its target. */
export const PAPER_SPRING = { stiffness: 380, damping: 34, mass: 0.75, overshootClamping: false } as const;

/** A spring that passes its target by very little before it stops. */
export const NATIVE_SPRING = { stiffness: 320, damping: 30, mass: 0.8, overshootClamping: false } as const;

export function paperSpring(value: number, reduced: boolean, done: (finished?: boolean) => void): number {
  'worklet';
  if (reduced) return withTiming(value, timed(0), done);
  return withSpring(value, { ...PAPER_SPRING, reduceMotion: ReduceMotion.Never }, done);
}

export function nativeSpring(value: number, reduced: boolean): number {
  'worklet';
  if (reduced) return withTiming(value, timed(0));
  return withSpring(value, { ...NATIVE_SPRING, reduceMotion: ReduceMotion.Never });
}
