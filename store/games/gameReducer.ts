import type { PairState } from '../../domain/records/pairState';
import type { ActionOf } from '../actions';

export function reduceGame(
  state: PairState,
  _action: ActionOf<'GAME_CREATE' | 'ALIAS_WORDS_SAVE'>,
): PairState {
  return state;
}
