import type { PairState } from '../../domain/records/pairState';
import type { GuessGameAction } from '../actions';

export function reduceGuessGame(state: PairState, _action: GuessGameAction): PairState {
  return state;
}
