import { type RefObject, useEffect, useRef } from 'react';
import type { AccessibilityActionEvent, Text, View } from 'react-native';
import { watchArrowKeys } from '@/platform/input/arrowKeys';
import { moveFocus } from '@/platform/input/keyControl';
import { useLatest } from '@/platform/running/useLatest';
import type { CardDirection } from './cardSwipe';

type Card = {
  page: RefObject<View | null>;
  title: RefObject<Text | null>;
  /** Changes whenever another card is shown. */
  contentKey: string;
  /** Whether the card is on the page that shows. Other pages stay mounted, too. */
  isCurrent: boolean;
  /** Whether a swipe would now lead to a previous card, and to a next one. */
  canPrevious: boolean;
  canNext: boolean;
  go: (direction: CardDirection) => void;
};

const PREVIOUS = { name: 'previous', label: 'Предыдущая карточка' };
const NEXT = { name: 'next', label: 'Следующая карточка' };

/** Moves a screen reader to the title when another card is shown. */
export function useCardFocus({
  title,
  contentKey,
  isCurrent,
}: Pick<Card, 'title' | 'contentKey' | 'isCurrent'>) {
  // The first card is left out: its window has only just opened, and a screen reader is led there anyway.
  const told = useRef(isCurrent ? contentKey : undefined);
  useEffect(() => {
    const comes = isCurrent && told.current !== contentKey;
    told.current = isCurrent ? contentKey : undefined;
    if (comes && title.current) moveFocus(title.current as unknown as View);
  }, [isCurrent, contentKey, title]);
}

/**
 * For people who can't swipe, or can't see the new card. A screen reader is moved to the title of each new card, and
 * goes to the next or previous one by the actions that this returns. In a browser the arrow keys do so, too.
 */
export function useCardReading({ page, title, contentKey, isCurrent, canPrevious, canNext, go }: Card) {
  useCardFocus({ title, contentKey, isCurrent });

  const leaf = useLatest((direction: CardDirection) => {
    if (direction === 1 ? canNext : canPrevious) go(direction);
  });
  const leafs = canPrevious || canNext;
  useEffect(() => (leafs ? watchArrowKeys(leaf, page.current) : undefined), [leafs, leaf, page]);

  return {
    accessibilityActions: [...(canNext ? [NEXT] : []), ...(canPrevious ? [PREVIOUS] : [])],
    onAccessibilityAction: ({ nativeEvent }: AccessibilityActionEvent) =>
      leaf(nativeEvent.actionName === NEXT.name ? 1 : -1),
  };
}
