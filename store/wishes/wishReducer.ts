import type { PairState } from '../../domain/records/pairState';
import type { WishAction } from '../actions';

export function reduceWish(state: PairState, _action: WishAction): PairState {
  return state;
}
