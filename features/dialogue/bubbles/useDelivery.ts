import { useEffect, useState } from 'react';
import { isOffline } from '@/cloud/outbox/outboxItems';
import { deliveryOf, useSync } from '@/ui/sync/syncContext';

export type Delivery = { state: 'refused' | 'offline' | 'slow'; code?: string };

/** In milliseconds. Most messages reach the server sooner than this. They get no mark, which would only flash up. */
const USUAL = 3000;

/** What the mark of a message tells about its delivery. Mostly there is nothing to tell, and no mark. */
export function useDelivery(messageId: string): Delivery | undefined {
  const isOnItsWay = useSync((sync) => deliveryOf(sync, messageId) !== undefined);
  const refused = useSync((sync) => deliveryOf(sync, messageId)?.error);
  const offline = useSync(({ status }) => isOnItsWay && isOffline(status));
  const [slow, setSlow] = useState(false);
  useEffect(() => {
    if (!isOnItsWay) return;
    const timer = setTimeout(() => setSlow(true), USUAL);
    return () => {
      clearTimeout(timer);
      setSlow(false);
    };
  }, [isOnItsWay]);

  if (!isOnItsWay) return undefined;
  if (refused) return { state: 'refused', code: refused };
  if (offline) return { state: 'offline' };
  return slow ? { state: 'slow' } : undefined;
}
