import { useEffect } from 'react';
import { StyleSheet } from 'react-native';
import Animated, {
  cancelAnimation,
  ReduceMotion,
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withSequence,
  withTiming,
} from 'react-native-reanimated';
import { Row } from '@/ui/kit/Row';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { C } from '@/ui/tokens';

/** Swings between 0 and 1 while something sounds. */
export function useVoicePulse(sounding: boolean): SharedValue<number> {
  const pulse = useSharedValue(0);
  const reduced = useReducedMotion();
  useEffect(() => {
    if (!sounding || reduced) return;
    const reduceMotion = ReduceMotion.Never;
    const up = withTiming(1, { duration: 750, reduceMotion });
    const down = withTiming(0, { duration: 850, reduceMotion });
    pulse.set(withRepeat(withSequence(reduceMotion, up, down), -1, false, undefined, reduceMotion));
    return () => {
      cancelAnimation(pulse);
      pulse.set(0);
    };
  }, [sounding, reduced, pulse]);
  return pulse;
}

const HEIGHTS = [8, 16, 24, 13, 26, 20, 11, 22, 18, 10, 23];
const BARS = Array.from({ length: 25 }, (_, place) => ({ place, height: HEIGHTS[place % HEIGHTS.length] }));

/** Moves while a voice sounds, whatever its loudness: every other bar rises while its neighbours sink. */
export function VoiceWave({ pulse }: { pulse: SharedValue<number> }) {
  const rising = useAnimatedStyle(() => ({ transform: [{ scaleY: 0.4 + 0.6 * pulse.get() }] }));
  const sinking = useAnimatedStyle(() => ({ transform: [{ scaleY: 1 - 0.6 * pulse.get() }] }));
  return (
    <Row style={styles.wave}>
      {BARS.map(({ place, height }) => (
        <Animated.View key={place} style={[styles.bar, { height }, place % 2 === 0 ? rising : sinking]} />
      ))}
    </Row>
  );
}

const styles = StyleSheet.create({
  wave: { height: 28, gap: 4 },
  bar: { width: 3, borderRadius: 2, backgroundColor: C.purple, opacity: 0.8 },
});
