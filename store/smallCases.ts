/*
 * Saves preferences, names, question drafts, dismissed suggestions and reminder switches in the
 * pair's state. Input that fails a check leaves the state as it was, and apart from `saveProfile`,
 * the functions also return the same state object when the value is already stored. Nothing is
 * changed in place: each level on the way to the new value is copied.
 */
import { validAiPreferences } from '@/domain/ai/aiConsent';
import { isSuggestionDismissed } from '@/domain/dialogue/dialogueEvents';
import type { AiOptionalSource, AiPreferences } from '@/domain/records/ai';
import type { PairState } from '@/domain/records/pairState';
import type { ActionOf } from './actions';

/** The code for those cases of the root reducer that belong to no feature, and are too long to stand there. */

const DRAFT_LIMIT = 3000;
const DRAFT_KEY_LIMIT = 20_000;
/**
 * A key of exactly this length is refused already, whereas a draft may have exactly its limit.
 */
const SUGGESTION_KEY_LIMIT = 2000;

/**
 * Only the start of the key is checked, colon included: `mood-status:5` passes, `mood-status`
 * alone doesn't.
 */
const suggestionKey =
  /^(?:daily-task|mood-prompt|mood-recommendation|mood-proposal|mood-status|activity-invitation|scheduled-suggestion):/;

export function saveAiPreferences(state: PairState, action: ActionOf<'AI_PREFERENCES'>): PairState {
  const { person, preferences, source } = action;
  if (person !== state.activePerson || !validAiPreferences(preferences)) return state;
  const current = state.aiPreferences[person];
  // Without a `source`, or if the saved preferences aren't valid, the given ones replace them as a
  // whole.
  const saved =
    source && validAiPreferences(current) ? withSource(current, source, preferences) : preferences;
  return saved === current ? state : { ...state, aiPreferences: { ...state.aiPreferences, [person]: saved } };
}

/** Changes only this one source: on another phone, the person may have switched off others meanwhile, or all. */
function withSource(current: AiPreferences, source: AiOptionalSource, chosen: AiPreferences): AiPreferences {
  const allowed = chosen.sources[source];
  // While the saved preferences are switched off, a choice for one source doesn't count and can't
  // switch them on again. Returning `current` itself lets the caller see by identity that nothing
  // changed.
  if (!current.enabled || current.sources[source] === allowed) return current;
  return { ...current, sources: { ...current.sources, [source]: allowed } };
}

/**
 * A name that is blank or no text keeps the old one, so a name can be replaced here but not
 * cleared.
 */
export function saveProfile(state: PairState, action: ActionOf<'PROFILE'>): PairState {
  const name = (text: unknown) => (typeof text === 'string' ? text.trim() : '');
  return {
    ...state,
    selfName: name(action.selfName) || state.selfName,
    partnerName: name(action.partnerName) || state.partnerName,
  };
}

export function saveQuestionDraft(state: PairState, action: ActionOf<'QUESTION_DRAFT'>): PairState {
  const { person, key, text } = action;
  if (person !== state.activePerson || typeof key !== 'string' || typeof text !== 'string') return state;
  // Text that is too long is refused and not cut, so the draft saved before it stays.
  if (!key || key.length > DRAFT_KEY_LIMIT || text.length > DRAFT_LIMIT) return state;
  const drafts = state.questionDrafts[key];
  // An emptied draft is stored as an empty text, and the partner's draft under the same key is
  // kept.
  if (drafts?.[person] === text) return state;
  return { ...state, questionDrafts: { ...state.questionDrafts, [key]: { ...drafts, [person]: text } } };
}

export function dismissSuggestion(state: PairState, { key }: ActionOf<'SUGGESTION_DISMISS'>): PairState {
  if (typeof key !== 'string' || key.length >= SUGGESTION_KEY_LIMIT || !suggestionKey.test(key)) return state;
  if (isSuggestionDismissed(state, key)) return state;
  const { activePerson, dismissedSuggestions } = state;
  const dismissed = [...dismissedSuggestions[activePerson], key];
  return { ...state, dismissedSuggestions: { ...dismissedSuggestions, [activePerson]: dismissed } };
}

export function flipReminder(state: PairState, { id, on }: ActionOf<'REMINDER'>): PairState {
  if (typeof id !== 'string') return state;
  // Push notices come until somebody turns them off; other reminders only once they are turned on.
  const isOn = state.reminders[id] ?? id.startsWith('push');
  // With nothing stored for `push-a`, it counts as on: `on: true` changes nothing, and `on: false`
  // stores false.
  if (on === isOn) return state;
  return { ...state, reminders: { ...state.reminders, [id]: !isOn } };
}
