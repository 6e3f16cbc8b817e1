/*
 * Throws a fixed list of particles upwards and lets them fall. One shared clock runs evenly from 0
 * to `burstDuration`, and each `Piece` computes its flight from it, without React rendering every
 * frame. An effect starts the burst once the size is known, and the pieces are mounted only while
 * `flying` is set.
 */
import { useEffect, useRef, useState } from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import Animated, {
  cancelAnimation,
  Easing,
  interpolate,
  ReduceMotion,
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { watchLifecycle } from '@/platform/running/lifecycle';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { burstDuration, type Particle, particles } from './confetti';

type Props = {
  active?: boolean;
  /** Every new value throws confetti once. */
  burstKey?: string | number;
};

/** Confetti from both lower corners, over the whole of its parent. */
export function CelebrationConfetti({ active = true, burstKey = 0 }: Props) {
  const reduced = useReducedMotion();
  const [{ width, height }, setSize] = useState({ width: 0, height: 0 });
  const [flying, setFlying] = useState(false);
  const thrown = useRef<string | number | null>(null);
  const clock = useSharedValue(0);

  const ready = active && !reduced && width > 0 && height > 0;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a burst also ends when the width or the height changes
  useEffect(() => {
    if (!ready || thrown.current === burstKey) return;
    // Marked at the start, so a burst cut short, such as by a new width, isn't repeated for the
    // same key. Before `ready`, the key stays unmarked and its burst waits.
    thrown.current = burstKey;
    // Can run more than once for a burst: when the clock finishes, and again as the cleanup of the
    // effect.
    const end = () => {
      unwatch();
      cancelAnimation(clock);
      setFlying(false);
    };
    const unwatch = watchLifecycle((state) => {
      if (state !== 'active') end();
    });
    setFlying(true);
    // After a finished burst the clock still stands at its end, and without this reset the next
    // one would have nothing left to run.
    clock.set(0);
    clock.set(
      withTiming(
        burstDuration,
        { duration: burstDuration, easing: Easing.linear, reduceMotion: ReduceMotion.Never },
        (finished) => {
          // `finished` is false after `cancelAnimation`, so a cancelled burst doesn't schedule
          // `end` again.
          if (finished) scheduleOnRN(end);
        },
      ),
    );
    return end;
  }, [ready, burstKey, width, height, clock]);

  const measure = ({ nativeEvent: { layout } }: LayoutChangeEvent) => {
    setSize((size) => (size.width === layout.width && size.height === layout.height ? size : layout));
  };
  return (
    <View aria-hidden testID="celebration-confetti" style={styles.overlay} onLayout={measure}>
      {flying &&
        particles.map((particle, index) => (
          <Piece
            // biome-ignore lint/suspicious/noArrayIndexKey: the particles are always the same
            key={index}
            particle={particle}
            clock={clock}
            width={width}
            height={height}
          />
        ))}
    </View>
  );
}

type PieceProps = { particle: Particle; clock: SharedValue<number>; width: number; height: number };

function Piece({ particle, clock, width, height }: PieceProps) {
  const { fromLeft, seed, drift, delay, duration } = particle;
  const side = fromLeft ? 1 : -1;
  // Pieces fly towards the opposite side: at a width of 400 and a seed of 0.5, one from the left
  // travels 400 * 0.55 = 220 points to the right.
  const distance = side * width * (0.2 + seed * 0.7);
  const rise = height * (0.8 + drift * 0.23);
  const turn = side * (420 + seed * 400);

  const flight = useAnimatedStyle(() => {
    // The share of its own flight that a piece has behind it, held at 0 during its delay, when it
    // is still transparent. With a delay of 100 and a duration of 2000, a clock of 1100 gives 0.5.
    const time = Math.min(1, Math.max(0, (clock.get() - delay) / duration));
    // Negative values point upwards. The peak comes at 0.4 of the flight, and the piece ends below
    // its starting point.
    const y = interpolate(
      time,
      [0, 0.12, 0.25, 0.4, 0.55, 0.7, 0.85, 1],
      [0, -0.48 * rise, -0.82 * rise, -rise, -0.96 * rise, -0.7 * rise, -0.25 * rise, 0.15 * height],
    );
    return {
      opacity: interpolate(time, [0, 0.03, 0.7, 1], [0, 1, 1, 0]),
      transform: [
        { translateX: interpolate(time, [0, 0.45, 1], [0, 0.7 * distance, distance]) },
        { translateY: y },
        { rotate: `${time * turn}deg` },
        { scaleX: interpolate(time, [0, 0.25, 0.5, 0.75, 1], [1, 0.3, 1, 0.4, 1]) },
      ],
    };
  });
  const place = { left: width * (fromLeft ? 0.14 : 0.86), backgroundColor: particle.color };
  return <Animated.View style={[styles.piece, particle.round ? styles.dot : styles.strip, place, flight]} />;
}

/**
 * At `bottom: -12`, even the strips, 12 high, start just outside the overlay, which clips them.
 */
const styles = StyleSheet.create({
  overlay: { ...StyleSheet.absoluteFill, overflow: 'hidden', pointerEvents: 'none' },
  piece: { position: 'absolute', bottom: -12 },
  dot: { width: 7, height: 7, borderRadius: 4 },
  strip: { width: 6, height: 12, borderRadius: 1 },
});
