import type { PairState } from '../../domain/records/pairState';

export function visitRubies(state: PairState, _at: number, _offsetMinutes = 0): PairState {
  return state;
}
