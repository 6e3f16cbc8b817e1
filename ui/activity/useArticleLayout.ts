import { useContext, useId, useLayoutEffect } from 'react';
import { ActivityCardLayout } from './activityContexts';

/** Has the sheet around scroll as a page, where it would fit a card in. */
export function useArticleLayout(active = true): void {
  const id = useId();
  const setArticle = useContext(ActivityCardLayout)?.setArticle;
  useLayoutEffect(() => {
    if (!active) return;
    setArticle?.(id, true);
    return () => setArticle?.(id, false);
  }, [active, setArticle, id]);
}
