import { useEffect, useState } from 'react';
import { serverNow } from '@/domain/base/clocks';
import { hasRubies } from '@/domain/rewards/rubies';
import { useLooking } from '@/platform/running/useLooking';
import {
  nextPairActivityDay,
  type PairActivitySeries,
  pairActivitySeries,
  pairMascotCaption,
} from '@/store/rewards/activitySeries';
import { useApp } from '@/store/storeContext';

/** The pair's series of active days in a row. It is worked out anew when the next day begins, at six in the morning. */
export function usePairActivitySeries(enabled = true): PairActivitySeries {
  const { state } = useApp();
  const looking = useLooking();
  const [now, setNow] = useState(serverNow);
  const nextDay = nextPairActivityDay(state, now);

  useEffect(() => {
    if (!enabled || !looking) return;
    const timer = setTimeout(() => setNow(serverNow()), Math.max(100, nextDay - serverNow() + 50));
    return () => clearTimeout(timer);
  }, [enabled, looking, nextDay]);
  const series = pairActivitySeries(state, now);
  return hasRubies(state) ? series : { ...series, ...notBegun };
}

/** What shows while a person has no partner yet. The days on which they were active alone never count. */
const notBegun = {
  count: 0,
  todayDone: false,
  broken: false,
  mascot: 'normal',
  caption: pairMascotCaption.normal,
  label: 'Начало серии',
} satisfies Partial<PairActivitySeries>;
