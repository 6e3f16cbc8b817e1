import { useContext, useDeferredValue, useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { PanResponder, StyleSheet, View } from 'react-native';
import Animated, {
  cancelAnimation,
  Easing,
  interpolate,
  ReduceMotion,
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withSequence,
  withSpring,
  withTiming,
} from 'react-native-reanimated';
import { ActivitySeriesMascot } from '@/host/series/ActivitySeriesMascot';
import { usePairActivitySeries } from '@/host/series/usePairActivitySeries';
import { haptic } from '@/platform/input/haptic';
import { outOfReach } from '@/platform/input/keyControl';
import { useLatest } from '@/platform/running/useLatest';
import { GlassLayer } from '@/ui/glass/GlassLayer';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { timed } from '@/ui/motion/motion';
import { NoticeContext } from '@/ui/notices/noticeContext';
import { GROWTH } from '@/ui/tokens';
import { MASCOT_PLACE, MASCOT_SIZE } from './mascotSize';
import { createMascotSwipe } from './mascotSwipe';

type Props = {
  visible: boolean;
  /** The mascot has sunk out of sight for a while. It comes up again when this is no longer set. */
  collapsed?: boolean;
  bottom: number;
  compact?: boolean;
  showCaption?: boolean;
  onPress: () => void;
  onDismiss: () => void;
};

const never = () => () => {};

/** The highest `presence`: the mascot comes up a little too far, and then settles at 1. */
const OVERSHOOT = 1.08;
/** The values of `presence` for which the style `whole` lists the mascot's place and size. */
const STAGES = [0, 0.25, 0.65, 1, OVERSHOOT];
const dismissAction = [{ name: 'dismiss', label: 'Скрыть маскота' }];

/** Floats over the tabs. A tap on it opens today's selection of activities. */
export function FloatingSparkMascot(props: Props) {
  const { visible, compact = false, showCaption = true, bottom, onPress } = props;
  const { mascot, caption } = usePairActivitySeries(visible);
  const dismiss = useLatest(props.onDismiss);
  const [swipe] = useState(() => createMascotSwipe(dismiss));
  const [responder] = useState(() =>
    PanResponder.create({
      onMoveShouldSetPanResponderCapture: (_, finger) => swipe.claims(finger),
      onPanResponderGrant: swipe.begin,
      onPanResponderRelease: (_, finger) => swipe.end(finger),
      onPanResponderTerminate: () => swipe.end(),
    }),
  );
  const notices = useContext(NoticeContext)?.queue;
  const noticed = useSyncExternalStore(notices?.subscribe ?? never, () => Boolean(notices?.snapshot()));
  // A notice shows in the same place, and would cover half of the mascot.
  const collapsed = props.collapsed || noticed;
  const presence = usePresence(visible, collapsed, swipe.takeSwipe);
  const whole = useAnimatedStyle(() => ({
    opacity: visible ? interpolate(presence.get(), [0, 0.025], [0, 1], 'clamp') : 0,
    transform: [
      { translateY: interpolate(presence.get(), STAGES, [58, 51, 22, 0, -7]) },
      { scaleX: interpolate(presence.get(), STAGES, [0.004, 0.12, 0.72, 1, 1.015], 'clamp') },
      { scaleY: interpolate(presence.get(), STAGES, [0.004, 0.18, 0.8, 1, 0.985], 'clamp') },
    ],
  }));
  const bubble = useAnimatedStyle(() => ({
    opacity: interpolate(presence.get(), [0.65, 0.92], [0, 1], 'clamp'),
  }));

  const size = MASCOT_SIZE[compact ? 'compact' : 'usual'];
  const there = visible && !collapsed;
  // Whether the mascot is animated. Deferred, so that whatever has just been pressed shows first.
  const moves = useDeferredValue(there);
  const words = mascot === 'normal' ? 'Открой подборку на сегодня' : caption;
  const open = () => {
    if (collapsed || swipe.holdsTapsBack()) return;
    haptic();
    onPress();
  };
  const button = { role: 'button', disabled: !there, onPress: open } as const;
  return (
    <Animated.View
      {...outOfReach(!there)}
      // Not in the style: that of an animated view can't hold "box-none" in a browser.
      pointerEvents={there ? 'box-none' : 'none'}
      {...responder.panHandlers}
      style={[styles.place, { bottom, transformOrigin: [size / 2, '100%', 0] }, whole]}
    >
      {showCaption && (
        <Animated.View style={[styles.caption, bubble]}>
          <MotionPressable {...button} aria-label={words} style={[styles.bubble, styles.corners]}>
            <GlassLayer tone="control" color="rgba(38,40,46,.35)" opaque style={styles.corners} />
            <Txt size={12} weight="semi" maxFontSizeMultiplier={GROWTH.panel}>
              {words}
            </Txt>
          </MotionPressable>
        </Animated.View>
      )}
      <MotionPressable
        {...button}
        aria-label="Открыть подборку на сегодня"
        accessibilityActions={dismissAction}
        onAccessibilityAction={dismiss}
      >
        <View>
          <ActivitySeriesMascot state={mascot} size={size} active={moves} />
        </View>
      </MotionPressable>
    </Animated.View>
  );
}

/** How far the mascot has come up. That changes by an animation, or at once while the mascot isn't visible. */
function usePresence(visible: boolean, collapsed: boolean, takeSwipe: () => boolean): SharedValue<number> {
  /** From 0, out of sight, to 1, shown. */
  const presence = useSharedValue(0);
  const reduced = useReducedMotion();
  const applied = useRef<number>(undefined);

  useEffect(() => {
    const target = collapsed ? 0 : 1;
    // Until it shows for the first time, it stays at 0, so that it comes up by an animation then.
    if (!visible && applied.current === undefined) return;
    if (visible && !reduced && applied.current === target) return;
    applied.current = target;
    const swiped = takeSwipe();
    if (!visible || reduced) presence.set(target);
    else presence.set(collapsed ? dive(swiped) : emerge());
  }, [visible, collapsed, reduced, presence, takeSwipe]);
  useEffect(() => () => cancelAnimation(presence), [presence]);
  return presence;
}

function dive(swiped: boolean) {
  const down = withTiming(0, { ...timed(380), easing: Easing.inOut(Easing.cubic) });
  return swiped ? withSequence(ReduceMotion.Never, withTiming(OVERSHOOT, timed(90)), down) : down;
}

function emerge() {
  const settle = withSpring(1, { stiffness: 260, damping: 19, mass: 0.65, reduceMotion: ReduceMotion.Never });
  return withSequence(ReduceMotion.Never, withTiming(OVERSHOOT, timed(360)), settle);
}

const styles = StyleSheet.create({
  place: {
    position: 'absolute',
    left: MASCOT_PLACE.left,
    zIndex: 19,
    maxWidth: 240,
    alignItems: 'flex-start',
  },
  caption: { marginLeft: 44, marginBottom: -6 },
  bubble: { paddingHorizontal: 12, paddingVertical: 8, userSelect: 'none' },
  corners: { borderRadius: 16, borderBottomLeftRadius: 5 },
});
