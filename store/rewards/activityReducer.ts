import type { PairState } from '../../domain/records/pairState';
import type { ActivityAction, Reduce } from '../actions';

export function reduceActivity(state: PairState, _action: ActivityAction, _reduce: Reduce): PairState {
  return state;
}
