/*
 * A mark is drawn from plain views, two crossed bars or one round border, inside an animated
 * wrapper that fills the cell. The sizes are shares of the cell, so one drawing serves boards of
 * different sizes, and only the thickness comes from the caller.
 */
import { StyleSheet, View } from 'react-native';
import Animated, { interpolate, useAnimatedStyle } from 'react-native-reanimated';
import type { TicTacToeMark } from '@/domain/records/games';
import { useEntrance } from '@/features/games/common/useEntrance';
import { C } from '@/ui/tokens';

export const markColors: Record<TicTacToeMark, string> = { X: '#FF6B5E', O: C.gold };

/** A cross or a ring, which springs into the middle of its cell. It begins at half its size, so it is seen at once. */
export function Mark({ mark, stroke }: { mark: TicTacToeMark; stroke: number }) {
  const entrance = useEntrance(320);
  // Scale and turn follow the same progress. At 0 the mark has half its size and is turned by
  // -24°, at 0.75 it overshoots to 1.14 with -6° left, and at 1 it rests upright at its full size.
  const spring = useAnimatedStyle(() => ({
    transform: [
      { scale: interpolate(entrance.get(), [0, 0.75, 1], [0.5, 1.14, 1]) },
      { rotate: `${-24 * (1 - entrance.get())}deg` },
    ],
  }));
  const color = markColors[mark];
  const bar = [styles.bar, { height: stroke, borderRadius: stroke, backgroundColor: color }];
  return (
    <Animated.View style={[styles.mark, spring]}>
      {mark === 'X' ? (
        <>
          <View style={[bar, styles.falling]} />
          <View style={[bar, styles.rising]} />
        </>
      ) : (
        <View style={[styles.ring, { borderWidth: stroke, borderColor: color }]} />
      )}
    </Animated.View>
  );
}

/**
 * The wrapper lies over the cell without taking part in its layout. It centres both bars on the
 * same point, where their turns of 45° and -45° make the cross. The ring is round only because the
 * cell is square.
 */
const styles = StyleSheet.create({
  mark: { ...StyleSheet.absoluteFill, alignItems: 'center', justifyContent: 'center' },
  bar: { position: 'absolute', width: '64%' },
  falling: { transform: [{ rotate: '45deg' }] },
  rising: { transform: [{ rotate: '-45deg' }] },
  ring: { width: '54%', height: '54%', borderRadius: 999 },
});
