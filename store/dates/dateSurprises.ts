import type { PairState } from '../../domain/records/pairState';
import type { DateSurpriseAction } from '../actions';

export function reduceDateSurprise(state: PairState, _action: DateSurpriseAction): PairState {
  return state;
}
