import type { PairState } from '../../domain/records/pairState';
import type { DialogueAction } from '../actions';

export function reduceDialogue(state: PairState, _action: DialogueAction): PairState {
  return state;
}
