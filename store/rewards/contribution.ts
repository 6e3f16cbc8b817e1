import type { PairState } from '@/domain/records/pairState';
import { dailyReward } from '@/domain/rewards/points';

/** For what a person adds to the shared space: notes and wishes count together, up to three a day. */
export function rewardContribution(state: PairState, time: number): PairState {
  return dailyReward(state, 'contribution', 3, 'Вклад в общее', 'shared', 3, time);
}
