import type { PairState } from '@/domain/records/pairState';
import { dailyReward } from '@/domain/rewards/points';

/** Pays points for a shared note or a new wish, at most three times a day in all. Pairs with rubies get none. */
export function rewardContribution(state: PairState, time: number): PairState {
  return dailyReward(state, 'contribution', 3, 'Вклад в общее', 'shared', 3, time);
}
