/*
 * Draws a mascot above a button and, once its picture has loaded and its layout is known, sends it
 * down into that button and reports the arrival. Load and layout callbacks set React state, this
 * state permits the flight, and one shared progress value then drives opacity, position and scale.
 * The report comes from a completed dive, or from a picture that fails to load, so that the caller
 * doesn't wait for a flight that can't happen.
 */
import { useDeferredValue, useEffect, useLayoutEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import Animated, {
  cancelAnimation,
  Easing,
  interpolate,
  ReduceMotion,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
  withSequence,
  withTiming,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { ActivitySeriesMascot } from '@/host/series/ActivitySeriesMascot';
import type { SeriesState } from '@/host/series/seriesArt';
import { usePairActivitySeries } from '@/host/series/usePairActivitySeries';
import { useLatest } from '@/platform/running/useLatest';
import { inWaiting } from '@/platform/screen/outOfSight';
import { timed } from '@/ui/motion/motion';
import { CHAT_COMPOSER_TOUCH_SIZE } from './composerSizes';

const SIZE = 98;
const CENTRE = CHAT_COMPOSER_TOUCH_SIZE / 2;

type Props = { shown: boolean; ready: boolean; onDocked: () => void };

/** The mascot: it hops and dives into the button below it. There it stays, out of sight, until it is `shown` again. */
export function DockingMascot({ shown, ready, onDocked }: Props) {
  const state = usePairActivitySeries(shown).mascot;
  const [loaded, setLoaded] = useState<SeriesState>();
  const [laidOut, setLaidOut] = useState(false);
  // Comparing with the current `state`, instead of keeping a plain flag, hides the mascot when
  // `state` changes, until the new picture has loaded.
  const visible = shown && loaded === state;
  const flies = ready && laidOut && visible;
  // Deferred, so that the dialogue is drawn before the mascot's many layers.
  const moves = useDeferredValue(shown);
  const docked = useLatest(onDocked);
  /** 0 at the start, 1 at the top of the hop, 2 inside the button. */
  const progress = useSharedValue(0);

  // After a flight, progress rests at 2, where the mascot is transparent. A layout effect puts it
  // back before the next showing is painted.
  useLayoutEffect(() => {
    if (shown) progress.set(0);
  }, [shown, progress]);
  useEffect(() => {
    if (!flies) return;
    const arrive = (undisturbed?: boolean) => {
      'worklet';
      // `undisturbed` is false when the animation was cancelled, as the cleanup below does, so a
      // broken-off flight isn't reported. The callback runs on the UI thread, hence the hand-over
      // to React's.
      if (undisturbed) scheduleOnRN(docked);
    };
    const frame = requestAnimationFrame(() => {
      const hop = withTiming(1, { ...timed(110), easing: Easing.out(Easing.quad) });
      const dive = withTiming(2, { ...timed(330), easing: Easing.inOut(Easing.cubic) }, arrive);
      progress.set(withDelay(160, withSequence(ReduceMotion.Never, hop, dive), ReduceMotion.Never));
    });
    return () => {
      cancelAnimationFrame(frame);
      cancelAnimation(progress);
    };
  }, [flies, progress, docked]);

  // Halfway through the dive, at 1.5, the mascot is 9 to the right, 29 up and about half its size.
  // It stays opaque until 1.94.
  const flight = useAnimatedStyle(() => {
    const at = progress.get();
    return {
      opacity: visible ? interpolate(at, [1.94, 2], [1, 0], 'clamp') : 0,
      transform: [
        { translateX: interpolate(at, [1, 2], [18, 0], 'clamp') },
        { translateY: interpolate(at, [0, 1, 2], [-51, -58, 0], 'clamp') },
        { scale: interpolate(at, [1, 2], [1, 0.015], 'clamp') },
      ],
    };
  });

  return (
    <Animated.View
      aria-hidden
      onLayout={() => setLaidOut(true)}
      style={[styles.mascot, !shown && inWaiting, flight]}
    >
      <ActivitySeriesMascot
        state={state}
        size={SIZE}
        active={moves}
        onImageLoad={() => setLoaded(state)}
        onImageError={docked}
      />
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  mascot: {
    position: 'absolute',
    left: CENTRE - SIZE / 2,
    bottom: CENTRE,
    width: SIZE,
    height: SIZE,
    transformOrigin: 'bottom',
    pointerEvents: 'none',
  },
});
