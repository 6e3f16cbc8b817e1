import { hasUnsentChanges, type OutboxItem, type SyncPhase } from '@/cloud/outbox/outboxItems';
import { aiPreferences, aiSelectionPaused } from '@/domain/ai/aiConsent';
import { otherPerson } from '@/domain/pair/persons';
import type { PairState } from '@/domain/records/pairState';
import { syncError } from './aiFailures';

/** All that decides whether the phone may ask the server for new AI cards now. */
export type AiGate = ReturnType<typeof aiGate>;

export function aiGate(
  state: PairState,
  confirmed: PairState,
  outboxPhase: SyncPhase,
  items: readonly OutboxItem[],
) {
  const person = state.activePerson;
  const mine = aiPreferences(state, person);
  const consentConfirmed =
    mine.enabled && JSON.stringify(aiPreferences(confirmed, person)) === JSON.stringify(mine);
  const partnerEnabled = aiPreferences(confirmed, otherPerson(person)).enabled;
  const unsent = hasUnsentChanges(items);
  // Without unsent changes, "blocked" only means that the server has refused an action for good, and "sending" that the
  // phone reads what the partner has changed. Neither should disable the button for new AI cards.
  const idle = !unsent && (outboxPhase === 'blocked' || outboxPhase === 'sending');
  const phase: SyncPhase = idle ? 'ready' : outboxPhase;
  return {
    available: state.aiSelectionAvailable,
    enabled: mine.enabled,
    partnerEnabled,
    consentConfirmed,
    synced: !unsent && consentConfirmed && partnerEnabled,
    paused: aiSelectionPaused(state),
    phase,
    syncProblem: syncError(phase),
  };
}

/** Says who still has to allow AI cards. Empty if both partners have. */
export function consentLine({ enabled, partnerEnabled }: AiGate): string {
  if (enabled) return partnerEnabled ? '' : 'Партнёру нужно включить подборки.';
  return partnerEnabled ? 'Включи подборки.' : 'Включите подборки у обоих.';
}
