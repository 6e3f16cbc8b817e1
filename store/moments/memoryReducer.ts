import type { PairState } from '../../domain/records/pairState';
import type { MemoryAction, MomentAction, Reduce } from '../actions';

export function reduceMemory(
  state: PairState,
  _action: MemoryAction | MomentAction,
  _reduce: Reduce,
): PairState {
  return state;
}
