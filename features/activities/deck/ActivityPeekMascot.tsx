import { type Ref, useEffect, useImperativeHandle, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import Animated, {
  cancelAnimation,
  Easing,
  ReduceMotion,
  useAnimatedStyle,
  useDerivedValue,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import { clamp } from '@/domain/base/numbers';
import { watchKeyboard } from '@/platform/input/keyboard';
import { lifecycle, watchLifecycle } from '@/platform/running/lifecycle';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { ActivityPeekSprite, PEEK_GRIP_LINE } from './ActivityPeekSprite';
import { activityPeekPose, PEEK_DURATION, PEEK_RETREAT_DURATION } from './peekPose';

/** `retreat` hides the mascot behind the card for good. */
export type PeekHandle = { retreat: () => void };

type Props = {
  ref?: Ref<PeekHandle>;
  /** Whether its card is in front and may be moved. */
  active: boolean;
  /** Whether the mascot may show: only until the person has moved a card, and only with room above the card. */
  visible: boolean;
  /** The width of the card, by which the mascot gets its size. */
  width: number;
};

/** Moments of a peek, from 0 to 1. With reduced motion, the mascot stands still at `STILL`. At `OVER` it is hidden. */
const STILL = 0.5;
const OVER = 1;

/** How far the two views that clip the head and the hands reach above the card's edge. */
const HEAD_ROOM = 100;
const HAND_ROOM = 12;

const evenly = (duration: number) => ({ duration, easing: Easing.linear, reduceMotion: ReduceMotion.Never });

/**
 * A mascot that peeks over the top edge of a card, once. Its head is cut off at that edge, as if it stood behind the
 * card. Its hands lie over the card's face.
 */
export function ActivityPeekMascot({ ref, active, visible, width }: Props) {
  const reduced = useReducedMotion();
  const size = clamp(0.31 * width, 68, 86);
  const progress = useSharedValue(OVER);
  const retreat = useSharedValue(0);
  const done = useRef(false);

  useEffect(() => {
    retreat.set(0);
    if (!active || !visible || done.current || lifecycle() !== 'active') return;
    if (reduced) {
      progress.set(STILL);
    } else {
      done.current = true;
      progress.set(0);
      progress.set(withTiming(OVER, evenly(PEEK_DURATION)));
    }
    const hide = () => {
      cancelAnimation(retreat);
      progress.set(OVER);
    };
    const stopLifecycle = watchLifecycle((state) => state !== 'active' && hide());
    const stopKeyboard = watchKeyboard((shown) => shown && hide());
    return () => {
      hide();
      stopLifecycle();
      stopKeyboard();
    };
  }, [active, visible, reduced, progress, retreat]);

  useImperativeHandle(ref, () => ({
    retreat() {
      done.current = true;
      cancelAnimation(progress);
      retreat.set(reduced ? 1 : withTiming(1, evenly(PEEK_RETREAT_DURATION)));
    },
  }));

  const pose = useDerivedValue(() => activityPeekPose(progress.get(), size, retreat.get()));
  const head = useAnimatedStyle(() => ({ transform: [{ translateY: pose.get().y }] }));
  const blink = useAnimatedStyle(() => ({ opacity: pose.get().blink }));
  const smile = useAnimatedStyle(() => ({ opacity: pose.get().smile }));
  const hands = useAnimatedStyle(() => ({
    opacity: pose.get().fingers,
    transform: [{ translateY: pose.get().gripY }],
  }));

  // The mascot shows only until the first swipe, so most cards don't need its pictures.
  if (!visible) return null;
  const aboveEdge = PEEK_GRIP_LINE * size;
  return (
    <>
      <View aria-hidden style={[styles.window, styles.head]}>
        <Animated.View
          testID="activity-peek-head"
          style={[styles.sprite, { top: HEAD_ROOM - aboveEdge }, head]}
        >
          <ActivityPeekSprite size={size} />
          <Animated.View style={[StyleSheet.absoluteFill, blink]}>
            <ActivityPeekSprite size={size} frame={1} part="eyes" />
          </Animated.View>
          <Animated.View style={[StyleSheet.absoluteFill, smile]}>
            <ActivityPeekSprite size={size} frame={2} part="mouth" />
          </Animated.View>
        </Animated.View>
      </View>
      <View aria-hidden style={[styles.window, styles.hands]}>
        <Animated.View style={[styles.sprite, { top: HAND_ROOM - aboveEdge }, hands]}>
          <ActivityPeekSprite size={size} part="hands" />
        </Animated.View>
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  window: { position: 'absolute', left: -12, right: -12, overflow: 'hidden', pointerEvents: 'none' },
  head: { top: -HEAD_ROOM, height: HEAD_ROOM },
  hands: { top: -HAND_ROOM, height: HAND_ROOM + 16, zIndex: 1 },
  sprite: { position: 'absolute', left: 20 },
});
