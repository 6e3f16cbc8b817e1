import type { PairState } from '../../domain/records/pairState';
import type { Reduce, SessionAction } from '../actions';

export function reducePairSessions(state: PairState, _action: SessionAction, _reduce: Reduce): PairState {
  return state;
}
