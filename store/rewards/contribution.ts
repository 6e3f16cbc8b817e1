import type { PairState } from '@/domain/records/pairState';
import { dailyReward } from '@/domain/rewards/points';

/** Pays a partner for saving a shared note or a new wish, at most three times a day. Pairs with rubies get nothing. */
export function rewardContribution(state: PairState, time: number): PairState {
  return dailyReward(state, 'contribution', 3, 'Вклад в общее', 'shared', 3, time);
}
