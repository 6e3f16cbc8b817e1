import { type ReactNode, useLayoutEffect, useRef } from 'react';
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { timed } from '@/ui/motion/motion';

/**
 * Plays the animation of a card being laid down for every new `dealKey`. The text can be read all the time, because the
 * clock of a game may be running.
 */
export function DealtCard({ dealKey, children }: { dealKey?: string; children: ReactNode }) {
  const reduced = useReducedMotion();
  const lifted = useSharedValue(0);
  const dealt = useRef(dealKey);
  useLayoutEffect(() => {
    if (dealKey !== undefined && dealKey !== dealt.current && !reduced) {
      lifted.set(1);
      lifted.set(withTiming(0, timed(280)));
    }
    dealt.current = dealKey;
  }, [dealKey, reduced, lifted]);
  const pose = useAnimatedStyle(() => ({
    transform: [
      { translateX: 22 * lifted.get() },
      { rotate: `${4 * lifted.get()}deg` },
      { scale: 1 + 0.04 * lifted.get() },
    ],
  }));
  return <Animated.View style={pose}>{children}</Animated.View>;
}
