import type { PairState } from '../../domain/records/pairState';
import type { Reduce, TableGameAction } from '../actions';

export function reduceTableGame(state: PairState, _action: TableGameAction, _reduce: Reduce): PairState {
  return state;
}
