import type { PairState } from '../../domain/records/pairState';
import type { NoteAction } from '../actions';

export function reduceNote(state: PairState, _action: NoteAction): PairState {
  return state;
}
