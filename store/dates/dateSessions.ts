import type { PairState } from '../../domain/records/pairState';
import type { DateSessionAction } from '../actions';

export function reduceDateSession(state: PairState, _action: DateSessionAction): PairState {
  return state;
}
