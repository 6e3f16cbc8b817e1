/*
 * Fades and slightly scales a screen as `active` changes, with its children mounted throughout.
 * `shown` drives the look on every frame, while `kept` delays `outOfSight` until the fade has
 * ended. With reduced motion, both jump to their final state.
 */
import { type ReactNode, useLayoutEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import Animated, {
  cancelAnimation,
  interpolate,
  useAnimatedStyle,
  useSharedValue,
} from 'react-native-reanimated';
import { outOfSight } from '@/platform/screen/outOfSight';
import { useReducedMotion } from './MotionProvider';
import { screenAnimation } from './motion';

type Props = { active: boolean; children: ReactNode; testID?: string };

/** One of several screens in the same place, of which one is active. The others fade away, and keep their state. */
export function ScreenTransition({ active, children, testID }: Props) {
  const reduced = useReducedMotion();
  const shown = useSharedValue(active ? 1 : 0);
  const [kept, setKept] = useState(active);

  useLayoutEffect(() => {
    if (reduced) {
      shown.set(active ? 1 : 0);
      setKept(false);
      return;
    }
    // Set on the way in, so that a screen which leaves again is still visible while it fades out.
    if (active) setKept(true);
    const cancel = screenAnimation(shown, active ? 1 : 0, active ? 180 : 130, () => setKept(active));
    // `cancel` only holds back the callback, so the animation must be stopped as well. The next
    // one starts from the opacity reached so far.
    return () => {
      cancel();
      cancelAnimation(shown);
    };
  }, [active, reduced, shown]);

  const style = useAnimatedStyle(() => ({
    opacity: shown.get(),
    transform: [{ scale: interpolate(shown.get(), [0, 1], [0.994, 1]) }],
  }));
  return (
    <Animated.View
      testID={testID}
      aria-hidden={!active}
      style={[
        StyleSheet.absoluteFill,
        { pointerEvents: active ? 'auto' : 'none', zIndex: active ? 1 : 0 },
        !active && !kept && outOfSight,
        style,
      ]}
    >
      {children}
    </Animated.View>
  );
}
