import { serverNow } from '@/domain/base/clocks';
import { utcOffset, withTimeZone } from '@/domain/base/localTime';
import { persons } from '@/domain/pair/persons';
import type { MoodRecord } from '@/domain/records/moods';
import type { DayStamp, PairState, Person } from '@/domain/records/pairState';
import { moodDayStamp } from './moodRules';

/** The mood day of a time in a named time zone; without one, in the zone in force. */
export function aiMoodDay(time: number, timeZone?: string | null): DayStamp {
  return timeZone ? withTimeZone(timeZone, () => moodDayStamp(time)) : moodDayStamp(time);
}

type Moods = Pick<PairState, 'moods'>;

const DAY = 86_400_000;
const MORNING = 6 * 3_600_000;

const moodDayNumber = (time: number, offset: number) => Math.floor((time + offset * 60_000 - MORNING) / DAY);

/**
 * It is still night in Moscow when somebody in Vladivostok says in the morning how they feel. Whoever lives by the clock
 * in force also changes it with the others.
 */
function isOfToday({ at, offset }: MoodRecord, now: number, timeZone?: string | null): boolean {
  if (timeZone || offset === undefined || offset === utcOffset(at))
    return aiMoodDay(at, timeZone) === aiMoodDay(now, timeZone);
  return moodDayNumber(at, offset) === moodDayNumber(now, offset);
}

/**
 * How a person feels today, which is a day by their own clocks. What they said on an earlier one is still stored, but no
 * longer counts.
 */
export function todaysMood(
  state: Moods,
  person: Person,
  now: number = serverNow(),
  timeZone?: string | null,
): MoodRecord | undefined {
  const mood = state.moods[person];
  return mood && isOfToday(mood, now, timeZone) ? mood : undefined;
}

/** The moods of today, "me" first: none, one or two. */
export function todaysMoods(state: Moods, now: number = serverNow(), timeZone?: string | null): MoodRecord[] {
  return persons.flatMap((person) => todaysMood(state, person, now, timeZone) ?? []);
}
