import { useEffect } from 'react';
import { useApp } from '@/store/storeContext';
import { dropSavedNoteDrafts } from './noteDraft';

/** Used by the main screen, which outlives every editor: one is often gone before its note shows in the state. */
export function useSavedNoteDrafts(): void {
  const { deviceValues, state } = useApp();
  const { notes } = state;
  useEffect(() => dropSavedNoteDrafts(deviceValues, notes), [deviceValues, notes]);
}
