import type { ReactNode } from 'react';
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import type { DeckFrame } from './deckPoses';
import type { DeckMotion } from './useDeckMotion';

/** Has to be a worklet: it runs on the animation thread. */
type Pose = (frame: DeckFrame) => Pick<ViewStyle, 'opacity' | 'transform'>;

/** The style of a layer, which follows the deck without a render. */
export function useDeckPose({ x, y, width, rear }: DeckMotion, pose: Pose) {
  const reduced = useReducedMotion();
  return useAnimatedStyle(() =>
    pose({ x: x.get(), y: y.get(), width: width.get(), rear: rear.get(), reduced }),
  );
}

type Props = { motion: DeckMotion; pose: Pose; style?: StyleProp<ViewStyle>; children?: ReactNode };

/** Draws a card other than the front one, or a part of such a card. It takes no touches. */
export function DeckLayer({ motion, pose, style, children }: Props) {
  const posed = useDeckPose(motion, pose);
  return (
    <Animated.View aria-hidden style={[styles.layer, style, posed]}>
      {children}
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  layer: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
});
