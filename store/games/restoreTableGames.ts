/*
 * Checks stored table games and keeps those whose parts fit together. `isGame` goes through the
 * fields that all games share and through the state of each particular game, which is optional
 * there because a record needs only its own. `isSound` then uses `gameId` to decide which of those
 * states has to be present.
 */
import {
  type Check,
  fields,
  isFiniteNumber,
  isPerson,
  isRecord,
  isText,
  listOf,
  oneOf,
  optional,
  whole,
} from '@/domain/base/shapes';
import type {
  CardDrawState,
  TableGame,
  TicTacToeGame,
  TruthOrDareGame,
  TruthOrDareKind,
} from '@/domain/records/games';
import { soundRecords } from '@/store/restoreRecords';
import { validAliasGame } from './aliasGame';
import { tableGameIds } from './tableGameList';
import { validWishCardGame } from './wishCardGame';
import { isWishGameId } from './wishDecks';

/** Reads games from a state that an older version has stored. Not in use so far: see `store/hydrate.ts`. */

const mark = oneOf('X', 'O');

/**
 * Squares are numbered 0 to 8. `result` must be given as null while nobody has won, and `line`
 * holds the numbers of squares.
 */
const isTicTacToe = fields<TicTacToeGame>({
  board: listOf(oneOf('X', 'O', null), 9, 9),
  starter: mark,
  turn: mark,
  result: oneOf('X', 'O', 'draw', null),
  line: listOf(whole(0, 8)),
});

/**
 * Applies one check to both kinds of card, so that neither the truths nor the dares can be left
 * out.
 */
const forBoth = <Value>(check: Check<Value>) =>
  fields<Record<TruthOrDareKind, Value>>({ truth: check, dare: check });

const hasCards = fields<TruthOrDareGame>({
  turn: isPerson,
  cards: forBoth(listOf(isText)),
  decks: forBoth(fields<CardDrawState>({ remaining: listOf(whole(0)) })),
  completed: whole(0),
  history: listOf(isRecord),
});

/**
 * The numbers in `card` and `decks` are positions in the lists of `cards`, so they can only be
 * checked after `hasCards` has shown that those lists exist. With 12 truths, a position from 0 to
 * 11 fits.
 */
const isTruthOrDare: Check<TruthOrDareGame> = (value) => {
  if (!hasCards(value)) return false;
  const { card, cards, decks } = value;
  const isCardOf = (kind: TruthOrDareKind) => whole(0, cards[kind].length - 1);
  const isDrawn = fields<NonNullable<TruthOrDareGame['card']>>({
    kind: oneOf('truth', 'dare'),
    index: whole(0),
  });
  // `isDrawn` has to come first, because the kind of the card decides which list limits its index.
  // A card of null passes without either check.
  return (
    (card === null || (isDrawn(card) && isCardOf(card.kind)(card.index))) &&
    decks.truth.remaining.every(isCardOf('truth')) &&
    decks.dare.remaining.every(isCardOf('dare'))
  );
};

const isGame = fields<TableGame>({
  id: isText,
  gameId: oneOf(...tableGameIds),
  title: optional(isText),
  mode: oneOf('one-device', 'two-devices'),
  owner: isPerson,
  participants: listOf(isPerson),
  status: oneOf('invited', 'playing', 'declined', 'closed'),
  round: whole(0),
  revision: whole(0),
  createdAt: isFiniteNumber,
  rematchBy: optional(listOf(isPerson)),
  wager: optional(isText),
  ticHistory: optional(listOf(fields({ at: isFiniteNumber, tic: isTicTacToe }))),
  tic: optional(isTicTacToe),
  truth: optional(isTruthOrDare),
  alias: optional(validAliasGame),
  wish: optional(validWishCardGame),
});

export function restoreTableGames(stored: unknown): TableGame[] {
  return soundRecords(stored, isSound);
}

/**
 * An alias game can't be opened without `alias`, nor a game with wish cards without `wish`, so
 * such records are dropped. For the other games a missing state is accepted.
 */
function isSound(value: unknown): value is TableGame {
  if (!isGame(value)) return false;
  const { gameId, alias, wish } = value;
  if (gameId === 'alias') return alias !== undefined;
  return !isWishGameId(gameId) || wish !== undefined;
}
