import { useContext, useEffect, useRef } from 'react';
import { type DeviceValues, useApp } from '@/store/storeContext';
import { SyncContext } from '@/ui/sync/syncContext';
import { leftWords, type Records } from './leftWords';

/**
 * Saves a draft as a private note when no screen leads to it any more, such as changes to a wish that the partner has
 * deleted. The main screen calls this hook, since it always stays mounted.
 */
export function useLeftWords(): void {
  const { deviceValues, state, dispatch, toast } = useApp();
  const { activePerson, notes, wishes, sharedEvents, savedMoments, scenarioSessions } = state;
  const sync = useContext(SyncContext);
  const last = useRef<{ deviceValues: DeviceValues; records: Records }>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a record is only gone after a change of these
  useEffect(() => {
    const records = { activePerson, notes, wishes, sharedEvents, savedMoments, scenarioSessions };
    const before = last.current;
    last.current = { deviceValues, records };
    if (before?.deviceValues !== deviceValues) return;
    void leftWords(deviceValues, before.records, records, () => sync.get().items).then((found) => {
      for (const { note, notice } of found) {
        dispatch({ type: 'NOTE_SAVE', note });
        toast(notice);
      }
    });
  }, [deviceValues, activePerson, notes, wishes, sharedEvents, savedMoments, scenarioSessions]);
}
