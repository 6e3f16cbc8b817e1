import { useEffect } from 'react';
import { useApp, useDeviceValue } from '@/store/storeContext';
import { removeSavedDraft, wishDraftKey } from './wishDraft';

const newWishKey = wishDraftKey('', false);

/**
 * Removes a draft as soon as its wish is in the list, when its editor is gone already. Left for the next editor,
 * the draft of a wish that was deleted meanwhile would look unsaved, and come back.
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
