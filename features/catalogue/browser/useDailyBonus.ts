import { useEffect, useState } from 'react';
import { isDailyBonus } from '@/features/activities/questions/dailyBonus';
import { keyboard } from '@/platform/input/keyboard';
import { useLatest } from '@/platform/running/useLatest';
import { useApp } from '@/store/storeContext';
import { useSync } from '@/ui/sync/syncContext';

/** Celebrates the bonus of the day, once for each entry in the history of points. */
export function useDailyBonus() {
  const { state } = useApp();
  const pointHistory = useSync((sync) => sync.confirmedState.pointHistory);
  const [celebrating, setCelebrating] = useState(false);
  // What was earned before the deck opened isn't celebrated.
  const [celebrated] = useState(() => new Set([...state.pointHistory, ...pointHistory].map(({ id }) => id)));

  const completeSeries = useLatest((bonus: boolean, pointEntryId?: string) => {
    if (!bonus || (pointEntryId && celebrated.has(pointEntryId))) return;
    if (pointEntryId) celebrated.add(pointEntryId);
    keyboard.dismiss();
    setCelebrating(true);
  });

  // Usually the answered card itself calls `completeSeries`. It can't if the person has switched to another collection
  // before the server replied, so the history of points is watched as well.
  const { activePerson } = state;
  useEffect(() => {
    for (const entry of pointHistory) if (isDailyBonus(entry, activePerson)) completeSeries(true, entry.id);
  }, [pointHistory, activePerson, completeSeries]);

  return { celebrating, completeSeries, endCelebration: () => setCelebrating(false) };
}
