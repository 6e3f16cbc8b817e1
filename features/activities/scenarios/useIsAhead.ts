import { useCallback, useSyncExternalStore } from 'react';
import { serverNow } from '@/domain/base/clocks';
import { watchLifecycle } from '@/platform/running/lifecycle';

/** One day. A timer can't wait for much longer than three weeks, so a distant moment is awaited in steps. */
const LONGEST_WAIT = 86_400_000;

/** Whether a moment is still to come. The component renders again when the moment has come. */
export function useIsAhead(moment = 0): boolean {
  const subscribe = useCallback((listener: () => void) => watchMoment(moment, listener), [moment]);
  return useSyncExternalStore(subscribe, () => serverNow() < moment);
}

function watchMoment(moment: number, listener: () => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const look = () => {
    clearTimeout(timer);
    const left = moment - serverNow();
    if (left > 0) timer = setTimeout(look, Math.min(left, LONGEST_WAIT));
    else listener();
  };
  look();
  // Timers stop while the application is in the background, so the time is checked when it comes back.
  const stop = watchLifecycle(look);
  return () => {
    clearTimeout(timer);
    stop();
  };
}
