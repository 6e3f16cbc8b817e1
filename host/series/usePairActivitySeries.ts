import { useEffect, useState } from 'react';
import { useLooking } from '@/platform/useLooking';
import {
  nextPairActivityDay,
  type PairActivitySeries,
  pairActivitySeries,
} from '@/store/rewards/activitySeries';
import { useApp } from '@/store/storeContext';

/** The pair's series, which turns by itself when the next day begins at six in the morning. */
export function usePairActivitySeries(enabled = true): PairActivitySeries {
  const { state } = useApp();
  const looking = useLooking();
  const [now, setNow] = useState(Date.now);
  const nextDay = nextPairActivityDay(state, now);

  useEffect(() => {
    if (!enabled || !looking) return;
    const timer = setTimeout(() => setNow(Date.now()), Math.max(100, nextDay - Date.now() + 50));
    return () => clearTimeout(timer);
  }, [enabled, looking, nextDay]);
  return pairActivitySeries(state, now);
}
