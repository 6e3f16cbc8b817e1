import { useContext, useEffect } from 'react';
import { ActivityInteractionLock } from '@/ui/activity/activityContexts';

/**
 * Keeps the cards from being moved while `locked`. All cards share one lock, so a card that hasn't locked it doesn't
 * unlock it either: another card may have locked it.
 */
export function useDeckLock(locked: boolean): void {
  const lock = useContext(ActivityInteractionLock);
  useEffect(() => {
    if (!locked || !lock) return;
    lock(true);
    return () => lock(false);
  }, [locked, lock]);
}
