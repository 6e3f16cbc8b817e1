import { defaultAiConsent } from '@/domain/ai/aiConsent';
import { useAutomaticAction } from '@/host/state/useAutomaticAction';
import { useApp } from '@/store/storeContext';
import { useSync } from '@/ui/sync/syncContext';

/** @param confirmed the server has answered: until then, an older consent may just not be known here yet */
export function AiPreferencesDefaults({ confirmed }: { confirmed: boolean }) {
  const { activePerson: person, aiSelectionAvailable, aiPreferences } = useApp().state;
  const preferences =
    confirmed && aiSelectionAvailable ? defaultAiConsent({ aiPreferences }, person) : undefined;
  const due = useSync(({ status }) => preferences !== undefined && status.phase === 'ready');
  useAutomaticAction(due && preferences ? { type: 'AI_PREFERENCES', person, preferences } : undefined);
  return null;
}
