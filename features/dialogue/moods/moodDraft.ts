import { serverNow } from '@/domain/base/clocks';
import { moodCare, moodDayStamp, normalizeMoodNeed } from '@/domain/moods/moodRules';
import type { MoodCare, MoodRecord, MoodValue } from '@/domain/records/moods';
import type { DayStamp, PairState, Person } from '@/domain/records/pairState';
import type { StoreAction } from '@/store/actions';
import { currentMood } from '@/store/moods/currentMood';

/**
 * What is chosen in the mood sheet. `care` tells whether the person wants company. The sheet doesn't ask for it, but
 * keeps it from the stored mood until the person changes the mood or the need.
 */
export type MoodDraft = { value?: MoodValue; care?: MoodCare; need?: string };

/**
 * Who has chosen a mood in the sheet, and on which day (for moods, a day begins at six in the morning). The choice is
 * saved only for this person, and only until this day ends.
 */
export type MoodSnapshot = { person: Person; day: DayStamp };

export function moodDraft(current?: MoodRecord | null, seed?: MoodValue): MoodDraft {
  if (seed && seed !== current?.value) return { value: seed };
  return current ? { value: current.value, care: current.care, need: current.need } : {};
}

/** Changes the mood. The chosen need stays if the new mood offers it too. */
export function changeMoodDraft(draft: MoodDraft, value: MoodValue): MoodDraft {
  if (value === draft.value) return draft;
  const need = normalizeMoodNeed(value, draft.need);
  return need ? { value, need } : { value };
}

/** Choosing the chosen need again takes it back. */
export function changeMoodNeedDraft(draft: MoodDraft, need: string): MoodDraft {
  const { value } = draft;
  if (!value || !normalizeMoodNeed(value, need)) return draft;
  return need === draft.need ? { value } : { value, need };
}

/** The action that saves the choice. Undefined if it is stored already, or was made on another day. */
export function moodDraftAction(
  state: PairState,
  draft: MoodDraft,
  { person, day }: MoodSnapshot,
  now: number = serverNow(),
): StoreAction | undefined {
  const mood = draft.value;
  if (!mood || person !== state.activePerson || day !== moodDayStamp(now)) return undefined;
  const need = normalizeMoodNeed(mood, draft.need);
  const care = moodCare(mood, need, draft.care);
  const stored = currentMood(state, person, now);
  if (stored?.value === mood && stored.care === care && stored.need === need) return undefined;
  return { type: 'MOOD_SAVE', mood, ...(care && { care }), ...(need && { need }), person, day, now };
}
