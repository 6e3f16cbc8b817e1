import type { PairState } from '../../domain/records/pairState';
import type { TaskAction } from '../actions';

export function reduceTask(state: PairState, _action: TaskAction): PairState {
  return state;
}
