import { useEffect } from 'react';
import { type SharedValue, useSharedValue, withTiming } from 'react-native-reanimated';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { timed } from '@/ui/motion/motion';

/** For animations: runs from 0 to 1 when the component appears. With reduced motion it is 1 from the start. */
export function useEntrance(duration: number): SharedValue<number> {
  const reduced = useReducedMotion();
  const progress = useSharedValue(reduced ? 1 : 0);
  useEffect(() => {
    if (!reduced) progress.set(withTiming(1, timed(duration)));
  }, [reduced, progress, duration]);
  return progress;
}
