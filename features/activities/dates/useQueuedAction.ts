import { useState } from 'react';
import type { StoreAction } from '@/store/actions';
import { useSync } from '@/ui/sync/syncContext';

type Named = Extract<StoreAction, { id: string }>;

/** Follows an action through the outbox. Whether the server has taken it, only the confirmed state can tell. */
export function useQueuedAction(sent: Named | undefined) {
  const sync = useSync();
  const item = sync.items.find(
    ({ action }) => action.type === sent?.type && (action as Named).id === sent.id,
  );
  const [seen, setSeen] = useState<Named>();
  if (item && seen !== sent) setSeen(sent);
  const left = sent !== undefined && seen === sent && !item;
  return {
    item,
    /** It was in the outbox, and is no longer. */
    left,
    /** @param dispatchAgain for when the outbox has nothing to send any more. Used ids are refused, so nothing doubles */
    retry(dispatchAgain: () => void) {
      if (left) {
        setSeen(undefined);
        dispatchAgain();
      } else {
        sync.retry().catch(() => {
          // The screen goes on saying that it has failed.
        });
      }
    },
  };
}
