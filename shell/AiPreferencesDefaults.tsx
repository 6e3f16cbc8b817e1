import { useEffect } from 'react';
import { defaultAiConsent } from '@/domain/ai/aiConsent';
import { useApp } from '@/store/storeContext';
import { useSync } from '@/ui/sync/syncContext';

/** @param confirmed the server has said something: before that, an older consent may only look like none */
export function AiPreferencesDefaults({ confirmed }: { confirmed: boolean }) {
  const { state, dispatch } = useApp();
  const { activePerson, aiSelectionAvailable, aiPreferences } = state;
  const lacking =
    confirmed && aiSelectionAvailable && defaultAiConsent({ aiPreferences }, activePerson) !== undefined;
  const due = useSync(({ status }) => lacking && status.phase === 'ready');

  useEffect(() => {
    const preferences = due && defaultAiConsent({ aiPreferences }, activePerson);
    if (preferences) dispatch({ type: 'AI_PREFERENCES', person: activePerson, preferences });
  }, [due, aiPreferences, activePerson, dispatch]);
  return null;
}
