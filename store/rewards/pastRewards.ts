import { addDays } from '@/domain/base/localTime';
import type { DayStamp, PairState } from '@/domain/records/pairState';
import type { RewardCounts } from '@/domain/records/rewards';
import { rubyDay, rubyDayAt, rubyDayNumber } from '@/domain/rewards/rubies';

/**
 * Nothing is paid for what was done longer ago than this. `withoutPastRewards` removes two kinds of keys from
 * `rewardCounts`:
 *
 * - those about a day that long ago
 * - those about a record that ends only once, such as a session, and so can't be paid again
 *
 * Days are counted back from the pair's last visit and not from a clock, so that the phones and the server remove the
 * same keys.
 */
const PAID_FOR_DAYS = 60;
/** Keys are kept some days longer than rewards are paid: `awardMoodRubies` also looks up the key of the day before. */
export const KEPT_FOR_DAYS = PAID_FOR_DAYS + 5;

/** Under this key stands the day before the pair's last visit, as a number (`rubyDayNumber`). */
export const LAST_VISIT = 'ruby:settled';
/** Followed by a date, this is the key that says that the pair was active on that day. */
export const ACTIVITY_DAY = 'pair:activity-day:';

type Rewards = Pick<PairState, 'rewardCounts'>;

const daysBeforeVisit = ({ rewardCounts }: Rewards, days: number) =>
  (rewardCounts[LAST_VISIT] ?? Number.NEGATIVE_INFINITY) - days;

/** Whether the time `at` is so long ago that nothing is paid any more for what was done then. */
export const isUnpaid = (state: Rewards, at: number): boolean =>
  rubyDayNumber(rubyDay(state, at)) < daysBeforeVisit(state, PAID_FOR_DAYS);

const ofRecord =
  /^ruby:(?:session|variety:event:session):(?:scenario|date|guess|table):|^ruby:variety:event:question:/;
const ofDay = /:(\d{4}-\d\d-\d\d)(?::|$)/;
/** The key for a game on one phone. Such a game has no session with an id, so its key ends with the time it began. */
const ofPlay = /^ruby:session:legacy:.+:(\d+)$/;

/** Removes the keys that no reward needs any more. To be called on the first visit of each day. */
export function withoutPastRewards(state: PairState): PairState {
  const { rewardCounts } = state;
  const first = rubyDayAt(daysBeforeVisit(state, KEPT_FOR_DAYS));
  const lastRun = runBefore(rewardCounts, first);
  const isPast = (key: string): boolean => {
    if (key.startsWith(ACTIVITY_DAY)) return key.slice(ACTIVITY_DAY.length) < first && !lastRun.has(key);
    if (ofRecord.test(key)) return true;
    const begun = ofPlay.exec(key)?.[1];
    const day = begun ? rubyDay(state, Number(begun)) : ofDay.exec(key)?.[1];
    return day !== undefined && day < first;
  };
  const left: RewardCounts = {};
  for (const key in rewardCounts) if (!isPast(key)) left[key] = rewardCounts[key] as number;
  return { ...state, rewardCounts: left };
}

/**
 * The keys of the last active days in a row before `first`. They aren't removed, since the pair's series of active days
 * may go on from them.
 */
function runBefore(counts: RewardCounts, first: DayStamp): Set<string> {
  let last = '';
  for (const key in counts) {
    if (key.startsWith(ACTIVITY_DAY) && key < ACTIVITY_DAY + first && key > last) last = key;
  }
  const run = new Set<string>();
  for (let key = last; counts[key]; ) {
    run.add(key);
    key = ACTIVITY_DAY + addDays(key.slice(ACTIVITY_DAY.length), -1);
  }
  return run;
}
