import type { PairState } from '../../domain/records/pairState';
import type { WishBoardAction } from '../actions';

export function reduceWishBoard(state: PairState, _action: WishBoardAction): PairState {
  return state;
}
