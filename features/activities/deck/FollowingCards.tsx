import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { STACK_RADIUS } from '@/ui/activity/cardStack';
import { ActivityCardSurface } from './ActivityCardSurface';
import { DeckLayer } from './DeckLayer';
import { type DeckFrame, farPose, nearPose, nextWordsPose, rearPose } from './deckPoses';
import type { DeckMotion } from './useDeckMotion';

type Props = {
  motion: DeckMotion;
  /** How many cards follow the front one. Three are drawn at most. */
  count: number;
  /** The colour of a following card. The next card has the `place` 0. */
  colorAt: (place: number) => string;
  next: ReactNode;
  nextText: ReactNode;
};

/** The fanned stack under the front card. */
export function FollowingCards({ motion, count, colorAt, next, nextText }: Props) {
  const near = (frame: DeckFrame) => {
    'worklet';
    return nearPose(frame, count);
  };
  return (
    <>
      {count >= 3 && (
        <DeckLayer motion={motion} pose={farPose} style={styles.card}>
          <ActivityCardSurface color={colorAt(2)} />
        </DeckLayer>
      )}
      {count >= 2 && (
        <DeckLayer motion={motion} pose={rearPose} style={[styles.card, styles.rear]}>
          <ActivityCardSurface color={colorAt(1)} />
        </DeckLayer>
      )}
      <DeckLayer motion={motion} pose={near} style={[styles.card, { backgroundColor: colorAt(0) }]}>
        {next}
        <DeckLayer motion={motion} pose={nextWordsPose}>
          {nextText}
        </DeckLayer>
      </DeckLayer>
    </>
  );
}

const styles = StyleSheet.create({
  card: { borderRadius: STACK_RADIUS },
  rear: { borderWidth: 1, borderColor: '#D7B29D25' },
});
