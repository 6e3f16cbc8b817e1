import type { PairState } from '../../domain/records/pairState';
import type { MoodAction } from '../actions';

export function reduceMood(state: PairState, _action: MoodAction): PairState {
  return state;
}
