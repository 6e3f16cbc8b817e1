import type { ReactNode } from 'react';
import { portalReveal } from './cardMotion';
import type { CardDirection } from './cardSwipe';
import { DeckLayer } from './DeckLayer';
import type { DeckFrame } from './deckPoses';
import type { DeckMotion } from './useDeckMotion';

type Props = { motion: DeckMotion; side: CardDirection; surface: ReactNode; text: ReactNode };

function revealOf({ x, y, width }: DeckFrame) {
  'worklet';
  return portalReveal(Math.max(Math.abs(x), -y), width);
}

function wordsPose(frame: DeckFrame) {
  'worklet';
  return { opacity: revealOf(frame).textOpacity };
}

/** For a deck without a stack: the neighbouring card, which grows out of the middle as the front card moves away. */
export function PortalNeighbour({ motion, side, surface, text }: Props) {
  const grown = (frame: DeckFrame) => {
    'worklet';
    const { progress, scale } = revealOf(frame);
    const revealed = frame.x <= 0 || Math.abs(frame.y) > Math.abs(frame.x) ? 1 : -1;
    return { opacity: progress > 0 && revealed === side ? 1 : 0, transform: [{ scale }] };
  };
  return (
    <DeckLayer motion={motion} pose={grown}>
      {surface}
      <DeckLayer motion={motion} pose={wordsPose}>
        {text}
      </DeckLayer>
    </DeckLayer>
  );
}
