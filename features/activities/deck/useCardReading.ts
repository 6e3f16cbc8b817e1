import { type RefObject, useEffect, useRef } from 'react';
import type { AccessibilityActionEvent, Text, View } from 'react-native';
import { watchArrowKeys } from '@/platform/input/arrowKeys';
import { moveFocus } from '@/platform/input/keyControl';
import { useLatest } from '@/platform/running/useLatest';
import type { CardDirection } from './cardSwipe';

type Card = {
  page: RefObject<View | null>;
  title: RefObject<Text | null>;
  /** Another one is another card. */
  contentKey: string;
  /** It belongs to the page that shows. */
  isCurrent: boolean;
  /** Where a swipe would lead now. */
  canPrevious: boolean;
  canNext: boolean;
  go: (direction: CardDirection) => void;
};

const PREVIOUS = { name: 'previous', label: 'Предыдущая карточка' };
const NEXT = { name: 'next', label: 'Следующая карточка' };

/** A screen reader goes on with the title when another card comes. */
export function useCardFocus({
  title,
  contentKey,
  isCurrent,
}: Pick<Card, 'title' | 'contentKey' | 'isCurrent'>) {
  // With the first card a window opens, and that is told already.
  const told = useRef(isCurrent ? contentKey : undefined);
  useEffect(() => {
    const comes = isCurrent && told.current !== contentKey;
    told.current = isCurrent ? contentKey : undefined;
    if (comes && title.current) moveFocus(title.current as unknown as View);
  }, [isCurrent, contentKey, title]);
}

/**
 * For those who can't swipe, or can't see what a swipe or a button has brought: a screen reader goes on with the title
 * when another card comes, and leafs from there by the actions that this returns. A browser leafs by the arrow keys.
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
