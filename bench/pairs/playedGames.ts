/*
 * Plays whole games by sending the same actions that two people would cause, through a `Table`
 * that the caller provides. A play starts its game under the given id and then makes a fixed
 * series of moves, so equal input gives equal actions. For the table games, `start` returns a move
 * function that looks the game up again before each move.
 */
import { guessCollections } from '@/domain/catalogue/liveCatalogue';
import type { TableGameId } from '@/domain/records/games';
import type { PairState, Person } from '@/domain/records/pairState';
import { guessTarget } from '@/store/games/guessRounds';
import { moveReference, tableTurn } from '@/store/games/tableGameRules';

/** What a game is played on: `act` carries out what somebody does, and `state` gives the pair's state after it. */
export type Table = { state: () => PairState; act: (person: Person, action: object) => void };

/**
 * `count` is the running number of the game: it picks the kind, and for the guessing game the
 * collection too.
 */
type Play = (table: Table, id: string, count: number) => void;

const people = ['me', 'partner'] as const;

/** Starts a table game, and returns a function that makes a move in it. */
function start({ state, act }: Table, id: string, gameId: TableGameId, mode = 'one-device') {
  act('me', { type: 'TABLE_GAME_START', id, gameId, mode, adultConsent: true, localConsent: true });
  if (mode === 'two-devices') act('partner', { type: 'TABLE_GAME_JOIN', id, accept: true });
  return (type: string, fields: object = {}) => {
    // Read anew for each move, because the turn and the reference that a move carries come from
    // the game as the previous move left it.
    const game = state().tableGames.findLast((each) => each.id === id);
    if (!game) throw new Error(`No game of ${gameId} has begun`);
    // On one device `me` makes each move. On two devices the person whose turn it is must make it.
    act(mode === 'one-device' ? 'me' : tableTurn(game), { type, ...moveReference(game), ...fields });
  };
}

const ticTacToe: Play = (table, id) => {
  const move = start(table, id, 'tic-tac-toe', 'two-devices');
  // The players alternate, so the one who begins gets cells 0, 1 and 2, a full line, with the
  // fifth move.
  for (const index of [0, 3, 1, 4, 2]) move('TABLE_GAME_MOVE', { index });
  table.act('me', { type: 'TABLE_GAME_CLOSE', id });
};

const truthOrDare: Play = (table, id) => {
  const move = start(table, id, 'truth-or-dare');
  for (let card = 0; card < 8; card += 1) {
    // Cards 0, 3 and 6 are dares, the other five are truths.
    move('TABLE_GAME_DRAW', { kind: card % 3 ? 'truth' : 'dare' });
    move('TABLE_GAME_NEXT');
  }
  table.act('me', { type: 'TABLE_GAME_CLOSE', id });
};

const wishCards: Play = (table, id) => {
  const move = start(table, id, 'wish-cards-dark-1');
  for (let card = 0; card < 6; card += 1) {
    move('TABLE_GAME_WISH', { move: 'draw' });
    for (const question of [0, 1]) move('TABLE_GAME_WISH', { move: 'answer', question, rating: 4 });
    move('TABLE_GAME_WISH', { move: 'finish' });
  }
  table.act('me', { type: 'TABLE_GAME_CLOSE', id });
};

const alias: Play = (table, id) => {
  const move = start(table, id, 'alias');
  for (let turn = 0; turn < 6; turn += 1) {
    move('TABLE_GAME_ALIAS', { move: 'start' });
    for (let position = 0; position < 10; position += 1) {
      // Even turns have 7 correct words and 3 skipped ones, odd turns 8 and 2. The tenth word
      // comes at 30 seconds.
      const mark = position < 7 + (turn % 2) ? 'correct' : 'skip';
      move('TABLE_GAME_ALIAS', { move: mark, position, elapsedMs: 3000 * (position + 1) });
    }
    move('TABLE_GAME_ALIAS', { move: 'next' });
  }
};

const guess: Play = ({ act }, id, count) => {
  const collections = guessCollections.filter(({ adult }) => !adult);
  const collectionId = collections[count % collections.length]?.id;
  act('me', { type: 'GUESS_START', id, collectionId, mode: 'two-devices' });
  act('partner', { type: 'GUESS_JOIN', id });
  for (let index = 0; index < 10; index += 1) {
    for (const person of people) {
      // In each round one person answers about themselves and the other guesses. The own answer is
      // option 0 and the guess is 0 or 1 by turns, so the two agree in the even rounds, 5 of 10.
      const stage = guessTarget({ first: 'me' }, index) === person ? 'self' : 'guess';
      act(person, { type: 'GUESS_CHOOSE', id, index, stage, option: stage === 'self' ? 0 : index % 2 });
    }
    // Both have chosen before either goes on to the next round.
    for (const person of people) act(person, { type: 'GUESS_NEXT', id, index });
  }
};

/**
 * The order decides which game a number gives: 0 and 5 are tic-tac-toe, 1 and 6 the guessing game.
 */
const plays = [ticTacToe, guess, wishCards, alias, truthOrDare];

/** Plays the pair's next game to its end: each kind in its turn. */
export const playGame: Play = (table, id, count) => plays[count % plays.length]?.(table, id, count);
