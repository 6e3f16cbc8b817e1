import { useEffect } from 'react';
import { useLatest } from '@/platform/running/useLatest';
import { usePlace } from '@/platform/views/coveringWindows';

/**
 * The way through a few cards in their order. On the last one `next` calls `onEnd`. The button that calls `next` needs
 * `index` as its key: then each card has a new button, and a double tap doesn't pass two cards.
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
