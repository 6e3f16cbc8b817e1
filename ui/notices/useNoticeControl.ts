import { useCallback, useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { useLooking } from '@/platform/useLooking';
import type { NoticeControl } from './noticeContext';
import { createNoticeQueue, STALE_AFTER } from './noticeQueue';

/** Owns the queue: chooses the place that shows its notice, and ends it when it has been seen for long enough. */
export function useNoticeControl(): NoticeControl {
  const [queue] = useState(() => createNoticeQueue());
  const [hosts] = useState(() => new Map<number, number>());
  const [host, setHost] = useState<number | null>(null);
  const looking = useLooking();
  const notice = useSyncExternalStore(queue.subscribe, queue.snapshot, queue.snapshot);

  const register = useCallback(
    (hostId: number, priority: number) => {
      hosts.set(hostId, priority);
      setHost(topmost(hosts));
      return () => {
        hosts.delete(hostId);
        setHost(topmost(hosts));
      };
    },
    [hosts],
  );

  useEffect(() => {
    if (!notice || host === null || !looking) return;
    if (Date.now() - notice.createdAt > STALE_AFTER) {
      queue.dismiss(notice.id);
      return;
    }
    const timer = setTimeout(() => queue.dismiss(notice.id), notice.duration);
    return () => clearTimeout(timer);
  }, [queue, notice, host, looking]);

  return useMemo(() => ({ queue, register, host }), [queue, register, host]);
}

/** The place with the highest priority, and among equals the one that was made last. */
function topmost(hosts: ReadonlyMap<number, number>): number | null {
  const [first] = [...hosts].sort(([idA, a], [idB, b]) => b - a || idB - idA);
  return first?.[0] ?? null;
}
