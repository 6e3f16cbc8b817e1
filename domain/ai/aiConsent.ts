import { serverNow } from '@/domain/base/clocks';
import { isRecord } from '@/domain/base/shapes';
import { moodWantsSpace } from '@/domain/moods/moodRules';
import { todaysMoods } from '@/domain/moods/todaysMoods';
import type { AiOptionalSource, AiPreferences, AiSourceKind } from '@/domain/records/ai';
import type { PairState, Person } from '@/domain/records/pairState';

/**
 * The server makes activities for a pair from what the two have shared, and only from what each of them
 * allows.
 */

/** Goes up when people have to be asked anew: consent to an earlier version counts as none. */
export const AI_CONSENT_VERSION = 1;

/** Shown beside the switches when an outside service writes new questions for the pair (`aiWriterOutside`). */
export const aiWriterNotice =
  'Подборки пишет сторонний сервис. Пока они включены, он читает ваши ответы на вопросы, а остальное – только с вашего разрешения.';

/** What each person can forbid the server to read, in the order of the consent screen. */
export const aiOptionalSources: readonly { id: AiOptionalSource; title: string }[] = [
  { id: 'chat', title: 'Переписка' },
  { id: 'moments', title: 'Моменты' },
  { id: 'notes', title: 'Общие заметки' },
  { id: 'wishes', title: 'Общие желания и планы' },
];

export const emptyAiPreferences = (): AiPreferences => ({
  enabled: false,
  consentVersion: 0,
  sources: { chat: false, moments: false, notes: false, wishes: false },
});

type Consents = Pick<PairState, 'aiPreferences'>;

/** The consent in force: everything is off for a person who hasn't given any. */
export function aiPreferences(state: Consents, person: Person): AiPreferences {
  const stored = state.aiPreferences[person];
  return stored?.consentVersion === AI_CONSENT_VERSION ? stored : emptyAiPreferences();
}

export function aiConsentPreferences(preferences: AiPreferences, enabled: boolean): AiPreferences {
  return {
    ...preferences,
    enabled,
    consentVersion: AI_CONSENT_VERSION,
    sources: { chat: enabled, moments: enabled, notes: enabled, wishes: enabled },
  };
}

/**
 * The consent that is stored for a person without asking them: everything is allowed. None for somebody who has decided
 * already, by a consent that is in force or by refusing.
 */
export function defaultAiConsent(state: Consents, person: Person): AiPreferences | undefined {
  const stored = state.aiPreferences[person];
  if (stored && (stored.consentVersion === AI_CONSENT_VERSION || !stored.enabled)) return undefined;
  return aiConsentPreferences(aiPreferences(state, person), true);
}

const fields = new Set(['enabled', 'consentVersion', 'ownerId', 'sources']);

export function validAiPreferences(value: unknown): value is AiPreferences {
  if (!isRecord(value)) return false;
  const { enabled, consentVersion, ownerId, sources } = value;
  return (
    Object.keys(value).every((field) => fields.has(field)) &&
    typeof enabled === 'boolean' &&
    consentVersion === AI_CONSENT_VERSION &&
    (ownerId === undefined || (typeof ownerId === 'string' && ownerId.length <= 100)) &&
    isRecord(sources) &&
    Object.keys(sources).length === aiOptionalSources.length &&
    aiOptionalSources.every(({ id }) => typeof sources[id] === 'boolean')
  );
}

/**
 * Whether a kind of content may be used. What a person says about themselves (`nuances` and `mood`) needs only their
 * own consent: here it is enough that one of `persons` has given it, and the caller checks whose it is. Everything else
 * needs the consent of all `persons`.
 */
export function aiSourceAllowed(
  state: Consents,
  kind: AiSourceKind,
  persons: readonly Person[] = ['me', 'partner'],
): boolean {
  const consents = persons.map((person) => aiPreferences(state, person));
  if (kind === 'nuances' || kind === 'mood') return consents.some(({ enabled }) => enabled);
  return (
    consents.length > 0 &&
    consents.every(({ enabled, sources }) => enabled && (kind === 'answers' || sources[kind] === true))
  );
}

/** While one of the partners wants to be alone, nothing is proposed to the two. */
export function aiSelectionPaused(state: Pick<PairState, 'moods'>, timeZone?: string | null): boolean {
  return todaysMoods(state, serverNow(), timeZone).some(moodWantsSpace);
}
