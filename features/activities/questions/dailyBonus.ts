import type { Person } from '@/domain/base/common';
import type { PairState } from '@/domain/records/pairState';
import { RUBY_ANSWERS } from '@/domain/rewards/rubies';
import { ACTIVITY_BONUS_LABEL, activityBonusProgress } from '@/store/rewards/activityBonus';

export const isDailyBonus = (
  { person, amount, label }: PairState['pointHistory'][number],
  earner: Person,
): boolean => person === earner && amount === RUBY_ANSWERS && label === ACTIVITY_BONUS_LABEL;

/**
 * Call this when an answer is sent, and the returned function once the server has it. If this answer has earned the
 * bonus of the day, that function returns the id of the bonus in `pointHistory`.
 */
export function watchDailyBonus(shown: PairState, confirmed: PairState) {
  const isThird = activityBonusProgress(shown) === 2;
  const known = new Set(confirmed.pointHistory.map(({ id }) => id));
  return ({ pointHistory }: PairState, answered: Person): string | undefined =>
    pointHistory.find((entry) => isThird && !known.has(entry.id) && isDailyBonus(entry, answered))?.id;
}
