import type { PairState } from '../../domain/records/pairState';
import type { ActionOf } from '../actions';
import { validAliasWords } from './ownAliasWords';
import { fields, isText, listOf, oneOf, optional } from './storedShapes';

/** What the pair adds to its games: a question of its own, and words to explain. */
export function reduceGame(
  state: PairState,
  action: ActionOf<'GAME_CREATE' | 'ALIAS_WORDS_SAVE'>,
): PairState {
  switch (action.type) {
    case 'GAME_CREATE':
      if (!isNewGame(action.game)) return state;
      return { ...state, customGames: [action.game, ...state.customGames] };
    case 'ALIAS_WORDS_SAVE':
      return validAliasWords(action.words) ? { ...state, aliasWords: [...action.words] } : state;
  }
}

/** Longer games can't be made any more. */
const isNewGame = fields({
  id: isText,
  title: isText,
  author: optional(isText),
  catalogKind: oneOf('question'),
  kind: oneOf('questions', 'choices', 'person'),
  questions: listOf(isText, 1, 1),
});
