import { useEffect } from 'react';
import { useApp, useDeviceValue } from '@/store/storeContext';
import { removeSavedDraft, wishDraftKey } from './wishDraft';

const newWishKey = wishDraftKey('', false);

/**
 * Removes the draft of a saved wish as soon as the list has the wish. If the draft of a new wish stayed and the wish
 * was deleted later, the form for the next one would open with its text.
 */
export function useWishDraftRemoval(): void {
  const { state, deviceValues } = useApp();
  const { wishes } = state;
  const newDraft = useDeviceValue(deviceValues, newWishKey);
  useEffect(() => {
    if (newDraft) removeSavedDraft(deviceValues, newWishKey, wishes);
  }, [deviceValues, newDraft, wishes]);
  useEffect(() => {
    for (const { id } of wishes) removeSavedDraft(deviceValues, wishDraftKey(id, true), wishes);
  }, [deviceValues, wishes]);
}
