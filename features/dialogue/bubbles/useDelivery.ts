import { useContext, useEffect, useState } from 'react';
import { SyncContext, useMessageDelivery } from '@/ui/sync/syncContext';

export type Delivery = { state: 'refused' | 'offline' | 'slow'; code?: string };

/** Most messages arrive sooner, and need no mark that only comes and goes. */
const USUAL = 3000;

/** What there is to say of a message on its way: mostly nothing. */
export function useDelivery(messageId: string): Delivery | undefined {
  const { phase, recovering } = useContext(SyncContext).status;
  const item = useMessageDelivery(messageId);
  const isOnItsWay = item !== undefined;
  const [slow, setSlow] = useState(false);
  useEffect(() => {
    if (!isOnItsWay) return;
    const timer = setTimeout(() => setSlow(true), USUAL);
    return () => {
      clearTimeout(timer);
      setSlow(false);
    };
  }, [isOnItsWay]);

  if (!item) return undefined;
  if (item.error) return { state: 'refused', code: item.error };
  if (phase === 'offline' || recovering) return { state: 'offline' };
  return slow ? { state: 'slow' } : undefined;
}
