import { withTimeZone } from '@/domain/base/localTime';
import { persons } from '@/domain/pair/persons';
import type { MoodRecord } from '@/domain/records/moods';
import type { DayStamp, PairState, Person } from '@/domain/records/pairState';
import { moodDayStamp } from './moodRules';

/** The mood day of a time in a named time zone; without one, in the zone in force. */
export function aiMoodDay(time: number, timeZone?: string | null): DayStamp {
  return timeZone ? withTimeZone(timeZone, () => moodDayStamp(time)) : moodDayStamp(time);
}

type Moods = Pick<PairState, 'moods'>;

/** How a person feels today. What they said on an earlier day is still stored, but no longer counts. */
export function todaysMood(
  state: Moods,
  person: Person,
  now: number = Date.now(),
  timeZone?: string | null,
): MoodRecord | undefined {
  const mood = state.moods[person];
  return mood && aiMoodDay(mood.at, timeZone) === aiMoodDay(now, timeZone) ? mood : undefined;
}

/** The moods of today, "me" first: none, one or two. */
export function todaysMoods(state: Moods, now: number = Date.now(), timeZone?: string | null): MoodRecord[] {
  return persons.flatMap((person) => todaysMood(state, person, now, timeZone) ?? []);
}
