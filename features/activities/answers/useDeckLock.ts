import { useContext, useEffect } from 'react';
import { ActivityInteractionLock } from '@/ui/activity/activityContexts';

/** Holds the cards still while `locked`. It lets go only of its own hold: the cards share one lock. */
export function useDeckLock(locked: boolean): void {
  const lock = useContext(ActivityInteractionLock);
  useEffect(() => {
    if (!locked || !lock) return;
    lock(true);
    return () => lock(false);
  }, [locked, lock]);
}
