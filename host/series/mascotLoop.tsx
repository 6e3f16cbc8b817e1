import { type ReactNode, useEffect } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import Animated, {
  cancelAnimation,
  Easing,
  interpolate,
  ReduceMotion,
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withTiming,
} from 'react-native-reanimated';
import { useLooking } from '@/platform/useLooking';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { timed } from '@/ui/motion/motion';
import { type Choreography, type Keyframes, LOOP_SECONDS } from './mascotLayers';

/** Whether a mascot may move now. */
export function useMascotMotion(active = true): boolean {
  const looking = useLooking();
  const reduced = useReducedMotion();
  return active && looking && !reduced;
}

/** The one value that moves all layers of a mascot. At rest it stands where most of them show. */
export function useMascotLoop(active: boolean): SharedValue<number> {
  const phase = useSharedValue(0.35);
  const moves = useMascotMotion(active);
  useEffect(() => {
    if (!moves) return;
    const round = withTiming(1, { ...timed(LOOP_SECONDS * 1000), easing: Easing.linear });
    phase.set(0);
    phase.set(withRepeat(round, -1, false, undefined, ReduceMotion.Never));
    return () => cancelAnimation(phase);
  }, [moves, phase]);
  return phase;
}

function valueAt(place: number, keyframes: Keyframes | undefined, atRest: number): number {
  'worklet';
  return keyframes ? interpolate(place % 1, keyframes.at, keyframes.values, 'clamp') : atRest;
}

type Props = {
  phase: SharedValue<number>;
  moves: Choreography;
  style: StyleProp<ViewStyle>;
  testID?: string;
  children: ReactNode;
};

export function LoopLayer({ phase, moves, style, testID, children }: Props) {
  const moved = useAnimatedStyle(() => {
    const place = phase.get() + moves.offset;
    const beat = phase.get() + (moves.scaleOffset ?? moves.offset);
    return {
      opacity: valueAt(place, moves.opacity, 1),
      transform: [
        { translateX: valueAt(place, moves.x, 0) },
        { translateY: valueAt(place, moves.y, 0) },
        { rotate: `${valueAt(place, moves.degrees, 0).toFixed(2)}deg` },
        { scaleX: valueAt(beat, moves.scaleX, 1) },
        { scaleY: valueAt(beat, moves.scaleY, 1) },
      ],
    };
  });
  return (
    <Animated.View testID={testID} style={[style, moved]}>
      {children}
    </Animated.View>
  );
}
