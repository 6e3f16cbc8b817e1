import { useEffect, useState } from 'react';
import { chatFilePreviewUri } from '@/cloud/media/deviceMedia';
import { useCloudMediaUri } from '@/cloud/media/useCloudMediaUri';
import { type Sync, useSync } from '@/ui/sync/syncContext';

/**
 * The address under which this device shows or plays a file. Empty while it is looked for, and without a source.
 *
 * While an answer waits in the outbox, its photo or recording may have no address yet. So the file doesn't count as
 * missing until the server has the answer.
 */
export function useMediaPreview(source: string): { address: string; failed: boolean } {
  const { items } = useSync();
  const listed = useCloudMediaUri(source) !== '';
  const [found, setFound] = useState({ source: '', listed, address: '' });
  useEffect(() => {
    if (!source) return;
    let wanted = true;
    void chatFilePreviewUri(source)
      .catch(() => '')
      .then((address) => wanted && setFound({ source, listed, address }));
    return () => {
      wanted = false;
    };
  }, [source, listed]);

  if (!source || found.source !== source) return { address: '', failed: false };
  const failed = !found.address && found.listed === listed && !isBeingSent(items, source);
  return { address: found.address, failed };
}

/** Whether an answer with this file waits in the outbox. */
export const isBeingSent = (items: Sync['items'], source: string): boolean =>
  items.some(({ action }) => action.type === 'SCENARIO_ANSWER' && action.answer.includes(source));
