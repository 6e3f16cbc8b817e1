import { useEffect } from 'react';
import { useLatest } from '@/platform/running/useLatest';
import { usePlace } from '@/platform/views/coveringWindows';

/**
 * The way through a few cards in their order. On the last one `next` calls `onEnd`. Its button has the index as its key:
 * each card brings a button of its own, which takes no second half of a double tap.
 */
export function useSteps<Card extends { title: string }>(
  cards: readonly Card[],
  onEnd: () => void,
  onStep?: () => void,
) {
  const [index, setIndex] = usePlace(`after ${cards[0]?.title}`, 0);
  const stepped = useLatest((_index: number) => onStep?.());
  useEffect(() => stepped(index), [stepped, index]);

  const isLast = index >= cards.length - 1;
  return {
    index,
    card: cards[index],
    isLast,
    progress: `${index + 1} / ${cards.length}`,
    buttonTitle: isLast ? 'Сделано' : 'Дальше',
    next: () => (isLast ? onEnd() : setIndex(index + 1)),
  };
}
