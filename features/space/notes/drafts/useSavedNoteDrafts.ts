import { useEffect } from 'react';
import { useApp } from '@/store/storeContext';
import { dropSavedNoteDrafts } from './noteDraft';

/**
 * Removes each draft once its note shows in the pair's state. The main screen uses it, since an editor is often closed
 * before that.
 */
export function useSavedNoteDrafts(): void {
  const { deviceValues, state } = useApp();
  const { notes } = state;
  useEffect(() => dropSavedNoteDrafts(deviceValues, notes), [deviceValues, notes]);
}
