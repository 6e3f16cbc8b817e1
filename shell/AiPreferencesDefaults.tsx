import { defaultAiConsent } from '@/domain/ai/aiConsent';
import { useAutomaticAction } from '@/host/state/useAutomaticAction';
import { useApp } from '@/store/storeContext';
import { useSync } from '@/ui/sync/syncContext';

/**
 * For a person who hasn't decided whether an AI may make activities from what the pair has shared: stores the default
 * consent (`defaultAiConsent`).
 *
 * @param confirmed whether the server has answered. Until then, the person may have a consent that isn't known here yet
 */
export function AiPreferencesDefaults({ confirmed }: { confirmed: boolean }) {
  const { activePerson: person, aiSelectionAvailable, aiPreferences } = useApp().state;
  const preferences =
    confirmed && aiSelectionAvailable ? defaultAiConsent({ aiPreferences }, person) : undefined;
  const due = useSync(({ status }) => preferences !== undefined && status.phase === 'ready');
  useAutomaticAction(due && preferences ? { type: 'AI_PREFERENCES', person, preferences } : undefined);
  return null;
}
