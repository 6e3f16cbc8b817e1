import { serverNow } from '@/domain/base/clocks';
import { addDays, dayStamp, withTimeZone } from '@/domain/base/localTime';
import { persons } from '@/domain/pair/persons';
import type { DayStamp, PairState, Person } from '@/domain/records/pairState';

/**
 * From its first `RUBY_VISIT` action on, the pair's balance consists of rubies in place of points. Each reward is paid
 * once for its key in `rewardCounts`. Most keys name the day by `rubyDay`, which is the same on both phones.
 */
type Rewards = Pick<PairState, 'rewardCounts'>;

/** The key in `rewardCounts` for the time since which the pair has rubies. */
export const RUBY_VERSION = 'ruby:v1';
/** A key in `rewardCounts`, set together with every `rubyEntryKey`. Nothing reads it. */
export const RUBY_ENTRY_VERSION = 'ruby:entry:v2';

/** The rubies for the task of the day: a part when the first partner has done it, and the rest with the second. */
export const RUBY_QUEST = 10;
export const RUBY_QUEST_FIRST = 2;
/** A person's first message of the day. */
export const RUBY_MESSAGE = 1;
/** A mood; more from the fourth day in a row. */
export const RUBY_MOOD_BASE = 1;
export const RUBY_MOOD_BOOST = 2;
export const RUBY_MOOD_BOOST_FROM = 4;
/** Three answers of one person within a day. */
export const RUBY_ANSWERS = 5;
/** A date, a practice, a game or a scenario, each kind once a day. */
export const RUBY_SESSION = 5;
/** Activities of three categories within a day. */
export const RUBY_DIVERSITY = 5;
/** Meant as the reward for an invited pair. Nothing shows or pays it. */
export const RUBY_REFERRAL = 500;

// Former rewards: nothing pays them. They stay, as other exports without a caller do: see "The rooms" in CONTRIBUTING.
export const RUBY_ENTRY = 0;
export const RUBY_ACTIVITY = 0;
export const RUBY_MISSED = 3;
export const RUBY_WEEK: readonly number[] = [2, 3, 3, 4, 4, 5, 5];

export function rubyVisitReward(_state: Rewards): number {
  return RUBY_ENTRY;
}

export function hasRubies(state: Rewards): boolean {
  const since = state.rewardCounts[RUBY_VERSION];
  return Number.isFinite(since) && Number(since) > 0;
}

/** The rubies to show. Somebody who has no partner yet has none: what they have earned so far are points. */
export const earnedRubies = (state: Rewards & Pick<PairState, 'activityPoints'>): number =>
  hasRubies(state) ? state.activityPoints : 0;

/** Minutes east of UTC, of the clock by which the pair's rubies are counted. */
export function rubyOffset(state: Rewards): number {
  return state.rewardCounts['ruby:offset'] ?? 0;
}

/**
 * Keys for the UTC offset that a person's clock had at their last visit, and for the time of the first visit with this
 * offset. Both are missing until the person visits with another offset than the pair's.
 */
export const rubyClockKey = (person: Person) => `ruby:clock:${person}`;
export const rubyClockSinceKey = (person: Person) => `ruby:clock-since:${person}`;

/**
 * The UTC offset by which the two live: the pair's own while the clock of one partner still has it, otherwise that of
 * the partner whose clock is nearer to it.
 */
export function livedOffset(state: Rewards): number {
  const own = rubyOffset(state);
  const clocks = persons.map((person) => state.rewardCounts[rubyClockKey(person)] ?? own);
  const distance = (clock: number) => Math.abs(clock - own);
  return clocks.reduce((nearest, clock) => (distance(clock) < distance(nearest) ? clock : nearest));
}

export const dayByClock = (offset: number, time: number): DayStamp =>
  withTimeZone('UTC', () => dayStamp(time + offset * 60_000));

/** The day for which something done at this time is rewarded. Until the pair has rubies, it is the local day. */
export function rubyDay(state: Rewards, time: number = serverNow()): DayStamp {
  return hasRubies(state) ? dayByClock(rubyOffset(state), time) : dayStamp(time);
}

/** Days since 1970-01-01. */
export function rubyDayNumber(day: DayStamp): number {
  return Date.parse(`${day}T00:00:00Z`) / 86_400_000;
}

export function rubyDayAt(number: number): DayStamp {
  return addDays('1970-01-01', number);
}

export const rubyVisitKey = (day: DayStamp) => `ruby:visit:${day}`;
export const rubyEntryKey = (day: DayStamp, person: Person) => `ruby:entry:${person}:${day}`;
export const rubyQuestPartKey = (day: DayStamp) => `ruby:quest-part:${day}`;
export const rubyQuestKey = (day: DayStamp) => `ruby:quest:${day}`;

/** For how many days in a row somebody did the task of the day. Today may still be missing. */
export function rubyStreak(
  state: Pick<PairState, 'rewardCounts' | 'dailyTasks'>,
  now: number = serverNow(),
): number {
  const counts = (day: DayStamp) =>
    Boolean(
      state.rewardCounts[rubyQuestKey(day)] ||
        state.rewardCounts[rubyQuestPartKey(day)] ||
        state.dailyTasks[day]?.completedBy?.length,
    );
  let day = rubyDay(state, now);
  if (!counts(day)) day = addDays(day, -1);
  let length = 0;
  for (; counts(day); day = addDays(day, -1)) length += 1;
  return length;
}

export type RubyWeekDay = {
  day: DayStamp;
  /** The short name of the weekday. */
  label: string;
  reward: number;
  today: boolean;
  past: boolean;
  visited: boolean;
};

const weekdays = ['Вс', 'Пн', 'Вт', 'Ср', 'Чт', 'Пт', 'Сб'];

/** Seven days, with today in the middle. */
export function rubyWeek(state: Rewards, now: number = serverNow()): RubyWeekDay[] {
  const today = rubyDay(state, now);
  return [-3, -2, -1, 0, 1, 2, 3].map((distance) => {
    const day = addDays(today, distance);
    return {
      day,
      label: weekdays[new Date(`${day}T00:00:00Z`).getUTCDay()] ?? '',
      reward: RUBY_QUEST,
      today: distance === 0,
      past: distance < 0,
      visited: Boolean(state.rewardCounts[rubyVisitKey(day)]),
    };
  });
}
