import { useLayoutEffect, useRef, useState } from 'react';
import { cancelAnimation, type SharedValue, useSharedValue } from 'react-native-reanimated';
import { keyboard } from '@/platform/input/keyboard';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { screenAnimation } from '@/ui/motion/motion';

export type AuthStage<T> = {
  /** The content to draw now. While it fades out, that is still the old one. */
  shown: T;
  changing: boolean;
  opacity: SharedValue<number>;
};

/**
 * Fades from one content to the next.
 *
 * @param direct the old one disappears at once, without fading out
 * @param instant the new one appears at once, without fading in
 */
export function useAuthStage<T>(current: T, direct = false, instant = false): AuthStage<T> {
  const reduced = useReducedMotion();
  const opacity = useSharedValue(1);
  const [shown, setShown] = useState(current);
  const [changing, setChanging] = useState(false);
  const applied = useRef(current);

  useLayoutEffect(() => {
    const same = applied.current === current;
    if (!same) keyboard.dismiss();
    applied.current = current;
    if (same || reduced || instant) {
      setShown(current);
      setChanging(false);
      opacity.set(1);
      return;
    }

    let forget = () => {};
    const appear = () => {
      setShown(current);
      opacity.set(0);
      forget = screenAnimation(opacity, 1, 130, () => setChanging(false));
    };
    setChanging(true);
    if (direct) appear();
    else forget = screenAnimation(opacity, 0, 70, appear);
    return () => {
      forget();
      cancelAnimation(opacity);
    };
  }, [current, direct, instant, reduced, opacity]);

  return { shown, changing, opacity };
}
