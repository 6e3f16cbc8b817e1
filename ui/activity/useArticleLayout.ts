import { useContext, useId, useLayoutEffect } from 'react';
import { ActivityCardLayout } from './activityContexts';

/** Makes the surrounding sheet scroll its content like a page, instead of laying it out as a card. */
export function useArticleLayout(active = true): void {
  const id = useId();
  const setArticle = useContext(ActivityCardLayout)?.setArticle;
  useLayoutEffect(() => {
    if (!active) return;
    setArticle?.(id, true);
    return () => setArticle?.(id, false);
  }, [active, setArticle, id]);
}
