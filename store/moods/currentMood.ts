import { serverNow } from '@/domain/base/clocks';
import { isKnownMood, moodNeedsClarification, moodRule } from '@/domain/moods/moodRules';
import { moodRules } from '@/domain/moods/moodVocabulary';
import { todaysMood } from '@/domain/moods/todaysMoods';
import type { MoodRecord, MoodValue } from '@/domain/records/moods';
import type { PairState, Person } from '@/domain/records/pairState';

/** How a person feels today, if they said so. */
export function currentMood(
  state: Pick<PairState, 'moods'>,
  person: Person,
  time: number = serverNow(),
): MoodRecord | null {
  const mood = todaysMood(state, person, time);
  return mood && isKnownMood(mood.value) ? mood : null;
}

/** Whether a person with this mood is asked if company would help. */
export function isDistressed(value: MoodValue): boolean {
  return moodNeedsClarification({ value });
}

export const moodOptions: readonly { value: MoodValue; emoji: string }[] = moodRules.map(
  ({ value, emoji }) => ({ value, emoji }),
);

export function moodEmoji(value?: string | null): string {
  return moodRule(value)?.emoji ?? '○';
}

/** The local hour for a daily reminder to choose a mood. Nothing uses it so far: there is no such reminder. */
export const MOOD_HOUR = 10;
