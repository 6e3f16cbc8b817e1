import { useEffect, useState, useSyncExternalStore } from 'react';
import { useAccount } from '@/cloud/account/useAccount';
import { cloudCall } from '@/cloud/deviceCloud';
import { aiConsentPreferences, aiPreferences } from '@/domain/ai/aiConsent';
import { useLatest } from '@/platform/running/useLatest';
import { storage } from '@/platform/storage/storage';
import { plainStore, readable } from '@/platform/storage/storageTypes';
import { useApp } from '@/store/storeContext';
import { useSync } from '@/ui/sync/syncContext';
import { aiGate } from './aiGate';
import { createAiSelection, newestBatch } from './aiSelection';

/** Connects `createAiSelection` with the store and the account. For another account, mount the component anew. */
export function useAiSelection() {
  const { state, dispatch } = useApp();
  const { session, snapshot, acceptSnapshot, refresh } = useAccount();
  const { confirmedState, status, items, retry } = useSync();
  const gate = aiGate(state, confirmedState, status.phase, items);
  const batchTime = newestBatch(state.aiCards);

  const around = useLatest(() => ({
    gate,
    batchTime,
    acceptSnapshot,
    refresh,
    retryOutbox: retry,
    giveConsent: () => {
      const person = state.activePerson;
      dispatch({
        type: 'AI_PREFERENCES',
        person,
        preferences: aiConsentPreferences(aiPreferences(state, person), true),
      });
    },
  }));
  const [selection] = useState(() =>
    createAiSelection(
      {
        userId: session?.user.id,
        pairId: snapshot?.pair?.id,
        call: cloudCall,
        storage: plainStore(storage, readable),
      },
      around,
    ),
  );
  useEffect(() => selection.start(), [selection]);
  useEffect(() => selection.follow(gate), [selection, gate]);
  const view = useSyncExternalStore(selection.subscribe, selection.view);
  // Also runs when `awaitedBatch` changes: the new cards may already be in the state when the server's reply sets it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: `awaitedBatch` only has to make the effect run again
  useEffect(() => selection.batchArrived(batchTime), [selection, batchTime, view.awaitedBatch]);
  return { selection, gate, batchTime, view };
}
