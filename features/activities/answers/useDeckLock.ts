import { useContext, useEffect } from 'react';
import { ActivityInteractionLock } from '@/ui/activity/activityContexts';

/**
 * Keeps the cards from being moved while `locked`. All cards share one lock, so a card unlocks it only if it has locked
 * it itself.
 */
export function useDeckLock(locked: boolean): void {
  const lock = useContext(ActivityInteractionLock);
  useEffect(() => {
    if (!locked || !lock) return;
    lock(true);
    return () => lock(false);
  }, [locked, lock]);
}
