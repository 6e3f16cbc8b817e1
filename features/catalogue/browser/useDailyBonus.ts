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
  // What was earned before the deck opened is no news.
  const [celebrated] = useState(() => new Set([...state.pointHistory, ...pointHistory].map(({ id }) => id)));

  const completeSeries = useLatest((bonus: boolean, pointEntryId?: string) => {
    if (!bonus || (pointEntryId && celebrated.has(pointEntryId))) return;
    if (pointEntryId) celebrated.add(pointEntryId);
    keyboard.dismiss();
    setCelebrating(true);
  });

  // The card that earned it tells so too, unless it has gone with its collection before the server replied.
  const { activePerson } = state;
  useEffect(() => {
    for (const entry of pointHistory) if (isDailyBonus(entry, activePerson)) completeSeries(true, entry.id);
  }, [pointHistory, activePerson, completeSeries]);

  return { celebrating, completeSeries, endCelebration: () => setCelebrating(false) };
}
