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

/**
 * The key in `rewardCounts` for a mood of a day. Unlike those of other awards it goes by the mood day, which begins at
 * six, and its value tells for how many days in a row the person was paid.
 */
export const moodRewardKey = (person: Person, day: DayStamp) => `ruby:mood:${person}:${day}`;

/** Pays a person for choosing a mood, once a day. They get more if they do so on several days in a row. */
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
