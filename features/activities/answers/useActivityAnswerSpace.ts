import { useContext } from 'react';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { ActivityCardLayout } from '@/ui/activity/activityContexts';
import { activityStackFrame, STACK_BODY_INSET } from '@/ui/activity/cardStack';
import { useActivityViewport } from '@/ui/viewport/activityViewport';

/** The smallest height for an answer, which a finger can still press. */
export const LEAST_ANSWER_SPACE = 44;
const WITHOUT_CARDS = 264;
const BELOW_CARD = 12;

/**
 * The height for an answer: the band at the bottom of the screen, and the free space between the card and that band.
 *
 * @param compact whether only a bar of progress stands above the card
 */
export function useActivityAnswerSpace(compact = false): number {
  const layout = useContext(ActivityCardLayout);
  const { width, height } = useActivityViewport();
  const { top, bottom } = useSafeAreaInsets();
  if (!layout) return WITHOUT_CARDS;

  const frame = activityStackFrame(width, height, top, bottom, layout.responseBandHeight);
  const aboveCard = compact ? 22 + 36 : frame.metaHeight + frame.peekSpace;
  const room = Math.max(0, frame.height - aboveCard - frame.cardHeight + STACK_BODY_INSET - BELOW_CARD);
  return Math.max(LEAST_ANSWER_SPACE, layout.answerHeight + room);
}
