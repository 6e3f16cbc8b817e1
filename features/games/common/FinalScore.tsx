/*
 * Shows the final scores on a card, below a mascot that fades in and grows. One animated value
 * drives both effects; the row of scores lies outside the animated view.
 */
import { Image, StyleSheet } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import type { Person } from '@/domain/base/common';
import { mascotArt } from '@/ui/icons/mascotArt';
import { Card } from '@/ui/kit/Card';
import { GameScoreRow } from './GameScoreRow';
import { useEntrance } from './useEntrance';

type Props = { scores: Record<Person, number>; winner?: Person | null };

export function FinalScore({ scores, winner }: Props) {
  const entrance = useEntrance(480);
  // With the value at 0 the mascot is invisible and has 0.6 of its size. At 0.5 it is half visible
  // at 0.8, and at 1 it is fully there.
  const rising = useAnimatedStyle(() => ({
    opacity: entrance.get(),
    transform: [{ scale: 0.6 + 0.4 * entrance.get() }],
  }));
  return (
    <Card style={styles.card}>
      <Animated.View aria-hidden style={rising}>
        <Image source={mascotArt.welcome} resizeMode="contain" style={styles.mascot} />
      </Animated.View>
      <GameScoreRow scores={scores} winner={winner} />
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { padding: 16, paddingTop: 8 },
  mascot: { width: 112, height: 112, alignSelf: 'center' },
});
