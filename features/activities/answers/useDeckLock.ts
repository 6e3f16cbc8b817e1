import { useContext, useEffect } from 'react';
import { ActivityInteractionLock } from '@/ui/activity/activityContexts';

/** Keeps the cards from being moved while `locked`. The lock is shared: only the one who has set it releases it. */
export function useDeckLock(locked: boolean): void {
  const lock = useContext(ActivityInteractionLock);
  useEffect(() => {
    if (!locked || !lock) return;
    lock(true);
    return () => lock(false);
  }, [locked, lock]);
}
