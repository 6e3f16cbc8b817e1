/*
 * Draws the heart and lets it bounce when the points rise. `useCurrentHeart` gathers the mood and
 * the points from the store and the account, and `CurrentHeartMascot` passes them on to
 * `HeartMascot`, which also works with plain props. When the mood asks for another picture, that
 * one loads unseen on top of the old one and then takes its place.
 */
import { useContext, useEffect, useRef, useState } from 'react';
import { Image, StyleSheet } from 'react-native';
import Animated, {
  cancelAnimation,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import { AccountContext } from '@/cloud/account/useAccount';
import type { HeartMood } from '@/domain/rewards/points';
import { useStoreIfAny } from '@/store/storeContext';
import { mascotArt } from '@/ui/icons/mascotArt';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { timed } from '@/ui/motion/motion';
import { heartPresentation } from './heartPresentation';

/** The pair's heart as it is now: its mood, its name and its points. Without a partner it is a sleepy one. */
export function useCurrentHeart() {
  // The store and the account may both be missing. The heart then counts as unconnected and has 0
  // points.
  const state = useStoreIfAny()?.state;
  const connected = useContext(AccountContext)?.snapshot?.pair?.connected;
  return { ...heartPresentation(state, !connected), value: state?.activityPoints ?? 0 };
}

export function CurrentHeartMascot({ size = 100 }: { size?: number }) {
  const { expression, value } = useCurrentHeart();
  return <HeartMascot size={size} expression={expression} value={value} />;
}

type Pose = 'flirt' | 'hand';

type Props = {
  size?: number;
  /** The pair's points. The heart bounces when they rise. */
  value?: number;
  expression?: HeartMood;
};

export function HeartMascot({ size = 100, value = 0, expression = 'quiet' }: Props) {
  const reduced = useReducedMotion();
  // Only `playful` has a picture of its own; the other moods share one.
  const wanted: Pose = expression === 'playful' ? 'flirt' : 'hand';
  // The old picture stays visible until the new one has loaded.
  const [shown, setShown] = useState(wanted);
  const scale = useSharedValue(1);
  // Begins with the first value, so the heart doesn't bounce on mounting: 40 at first is no rise,
  // 45 afterwards is one.
  const seen = useRef(value);

  useEffect(() => {
    const rises = value > seen.current;
    seen.current = value;
    // A new value may have stopped a bounce halfway, which would leave the heart too small.
    scale.set(1);
    if (!rises || reduced) return;
    scale.set(0.97);
    scale.set(withTiming(1, timed(180)));
    return () => cancelAnimation(scale);
  }, [value, reduced, scale]);

  const bounce = useAnimatedStyle(() => ({ transform: [{ scale: scale.get() }] }));
  // The set holds one picture while both poses are the same. The key keeps a loaded picture
  // mounted when it becomes the shown one.
  return (
    <Animated.View aria-hidden style={[styles.mascot, { width: size, height: size }, bounce]}>
      {[...new Set([shown, wanted])].map((pose) => (
        <Image
          key={pose}
          source={mascotArt[pose]}
          resizeMode="contain"
          fadeDuration={0}
          onLoad={() => {
            if (pose === wanted) setShown(pose);
          }}
          style={[styles.picture, pose !== shown && styles.coming]}
        />
      ))}
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  mascot: { pointerEvents: 'none' },
  picture: { ...StyleSheet.absoluteFill, width: '100%', height: '100%' },
  coming: { opacity: 0 },
});
