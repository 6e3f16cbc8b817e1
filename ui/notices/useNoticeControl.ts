import { useCallback, useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react';
import { uptime } from '@/domain/base/clocks';
import { useLooking } from '@/platform/running/useLooking';
import { readingTime } from '@/platform/screen/readingTime';
import type { NoticeControl } from './noticeContext';
import { createNoticeQueue, type Notice, STALE_AFTER } from './noticeQueue';

/** The least time, in ms, for which a notice stays after it has moved to another place, such as a new sheet. */
const SEEN_AGAIN = 1500;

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

  /** When the person began to look at the notice. This stays the same when the notice moves to another `NoticeHost`. */
  const seen = useRef<{ notice: Notice; since: number }>(null);
  useEffect(() => {
    if (!looking) seen.current = null;
    if (!notice || host === null || !looking) return;
    const now = uptime();
    const { id, createdAt, duration } = notice;
    if (seen.current?.notice !== notice && now - createdAt > STALE_AFTER) {
      queue.dismiss(id);
      return;
    }
    if (seen.current?.notice !== notice) seen.current = { notice, since: now };
    const past = now - seen.current.since;
    const endAfter = (time: number) =>
      setTimeout(() => queue.dismiss(id), Math.max(time - past, Math.min(time, SEEN_AGAIN)));
    let timer = endAfter(duration);
    let gone = false;
    readingTime(duration).then((time) => {
      if (gone || time <= duration) return;
      clearTimeout(timer);
      timer = endAfter(time);
    });
    return () => {
      gone = true;
      clearTimeout(timer);
    };
  }, [queue, notice, host, looking]);

  return useMemo(() => ({ queue, register, host }), [queue, register, host]);
}

/** The id of the `NoticeHost` with the highest priority, and among equals of the one that was made last. */
function topmost(hosts: ReadonlyMap<number, number>): number | null {
  const [first] = [...hosts].sort(([idA, a], [idB, b]) => b - a || idB - idA);
  return first?.[0] ?? null;
}
