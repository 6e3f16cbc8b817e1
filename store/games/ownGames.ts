import type { CustomGame } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';
import type { ActionOf } from '@/store/actions';
import { restoreCustomGame } from './customGames';
import { MOST_TOGETHER, mergedAliasWords, validAliasWords } from './ownAliasWords';

/** What the pair adds to its games: a question of its own, and words to explain. */
export function reduceOwnGames(
  state: PairState,
  action: ActionOf<'GAME_CREATE' | 'ALIAS_WORDS_SAVE'>,
): PairState {
  switch (action.type) {
    case 'GAME_CREATE': {
      const game = restoreCustomGame(action.game);
      if (!game || !mayBeCreated(game) || state.customGames.some(({ id }) => id === game.id)) return state;
      return { ...state, customGames: [{ ...game, owner: state.activePerson }, ...state.customGames] };
    }
    case 'ALIAS_WORDS_SAVE':
      return saveAliasWords(state, action);
  }
}

function saveAliasWords(state: PairState, action: ActionOf<'ALIAS_WORDS_SAVE'>): PairState {
  const { words, before } = action;
  if (!validAliasWords(words)) return state;
  const merged =
    validAliasWords(before, MOST_TOGETHER) && mergedAliasWords(before, words, state.aliasWords ?? []);
  return { ...state, aliasWords: merged || [...words] };
}

/** Longer games, and games that aren't made of questions, only exist in older states. */
const mayBeCreated = ({ catalogKind, kind, questions }: CustomGame): boolean =>
  catalogKind === 'question' && kind !== undefined && kind !== 'challenges' && questions.length === 1;
