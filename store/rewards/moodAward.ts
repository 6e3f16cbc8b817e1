import { moodDayStamp } from '@/domain/moods/moodRules';
import type { DayStamp, PairState, Person } from '@/domain/records/pairState';
import {
  hasRubies,
  RUBY_MOOD_BASE,
  RUBY_MOOD_BOOST,
  RUBY_MOOD_BOOST_FROM,
  rubyDayAt,
  rubyDayNumber,
} from '@/domain/rewards/rubies';
import { isUnpaid } from './pastRewards';
import { awardRubies, withCounts } from './rubyAwards';

/** Unlike other awards it goes by the mood's own day, and its count is how many days in a row it was paid. */
export const moodRewardKey = (person: Person, day: DayStamp) => `ruby:mood:${person}:${day}`;

/** Once for each person and mood day, and more for a person who chooses one day after day. */
export function awardMoodRubies(state: PairState, time: number): PairState {
  if (!hasRubies(state) || !Number.isFinite(time)) return state;
  const { activePerson, rewardCounts } = state;
  const day = moodDayStamp(time);
  const key = moodRewardKey(activePerson, day);
  if (rewardCounts[key] || isUnpaid(state, time)) return state;

  const before = rewardCounts[moodRewardKey(activePerson, rubyDayAt(rubyDayNumber(day) - 1))] ?? 0;
  const run = Math.min((Number.isInteger(before) && before > 0 ? before : 0) + 1, RUBY_MOOD_BOOST_FROM);
  const amount = run === RUBY_MOOD_BOOST_FROM ? RUBY_MOOD_BOOST : RUBY_MOOD_BASE;
  const paid = awardRubies(state, key, amount, 'Выбор настроения', time);
  return withCounts(paid, { [key]: run });
}
