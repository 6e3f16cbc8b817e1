import { serverNow } from '@/domain/base/clocks';
import { utcOffset, withTimeZone } from '@/domain/base/localTime';
import { persons } from '@/domain/pair/persons';
import type { MoodRecord } from '@/domain/records/moods';
import type { DayStamp, PairState, Person } from '@/domain/records/pairState';
import { moodDayStamp } from './moodRules';

/** The day to which a mood set at `time` belongs, by `timeZone` or the current zone. It begins at 6 in the morning. */
export function aiMoodDay(time: number, timeZone?: string | null): DayStamp {
  return timeZone ? withTimeZone(timeZone, () => moodDayStamp(time)) : moodDayStamp(time);
}

type Moods = Pick<PairState, 'moods'>;

const DAY = 86_400_000;
const MORNING = 6 * 3_600_000;

const moodDayNumber = (time: number, offset: number) => Math.floor((time + offset * 60_000 - MORNING) / DAY);

/**
 * Whether a mood was set today, by `timeZone` or else by the clock of the person who set it. `offset` tells that clock,
 * but not when it changes to summer time. So if `offset` agrees with the current time zone, that zone is used.
 */
function isOfToday({ at, offset }: MoodRecord, now: number, timeZone?: string | null): boolean {
  if (timeZone || offset === undefined || offset === utcOffset(at))
    return aiMoodDay(at, timeZone) === aiMoodDay(now, timeZone);
  return moodDayNumber(at, offset) === moodDayNumber(now, offset);
}

/** How a person feels today, by their own clock. A mood of an earlier day is still stored, but doesn't count. */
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
