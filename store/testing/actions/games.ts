/*
 * Makes up moves for table games and guessing games, and whole evenings of them, to fit the state
 * at hand. A maker looks for a game in the right stage and copies its id with the round and
 * revision, or the index, that it has now; if no game fits, it gives undefined or false. `evening`
 * goes further: it applies each move with the reducer and builds the next one on the result, so
 * the actions it returns are valid only in that order and from the state it began with.
 */
import { guessCollections } from '@/domain/catalogue/liveCatalogue';
import type { GuessGame, TableGame } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';
import type {
  AliasMove,
  GameAction,
  GuessGameAction,
  StoreAction,
  TableGameAction,
  WishCardMove,
} from '@/store/actions';
import { tableGameWinner } from '@/store/games/gameWagers';
import { tableGameIds, tableGameList } from '@/store/games/tableGameList';
import { canPlayTable } from '@/store/games/tableGameRules';
import { isLocalGameAction } from '@/store/localGames';
import { reducer } from '@/store/reducer';
import { type Chances, idAmong, type Makers, makeAction, seldom } from '@/store/testing/chances';
import { title } from './contents';

const wager = 'Завтрак в постель';

/** A move in one of the games that the active person may play. */
function tableMove<Move>(
  { state, draw }: Chances,
  move: (game: TableGame) => Move | undefined | false,
): (Pick<TableGame, 'id' | 'round' | 'revision'> & Move) | undefined {
  // `move` is asked for each game that the person may play, and one of the results is drawn
  // afterwards. Returning an empty list makes `flatMap` leave a game out.
  const moves = state.tableGames.flatMap((game) => {
    const made = canPlayTable(game, state.activePerson) && move(game);
    return made ? { id: game.id, round: game.round, revision: game.revision, ...made } : [];
  });
  return draw.one(moves);
}

function aliasMove({ draw, now }: Chances, { alias }: TableGame): AliasMove | undefined {
  // `alias.turn` is an index into `turns`. Other games have no `alias`, so they end here and offer
  // no move.
  const turn = alias?.turns[alias.turn];
  if (!turn) return undefined;
  if (alias.phase === 'ready') return { move: 'start', startedAt: now };
  if (alias.phase === 'turn-result') return { move: 'next' };
  const position = turn.marks.length;
  // The time follows the number of marks: after three it is 3000 ms plus a random part. About one
  // time in twenty it jumps to a full minute instead.
  const elapsedMs = draw.chance(0.05) ? 60_000 : position * 1000 + draw.whole(900);
  return { move: draw.chance(0.8) ? 'correct' : 'skip', position, elapsedMs };
}

function wishCardMove({ draw }: Chances, { wish: game }: TableGame): WishCardMove | undefined {
  if (!game) return undefined;
  const person = draw.one(['me', 'partner'] as const) ?? 'me';
  // These two moves are tried before the phase is looked at, so they can turn up in the middle of
  // an offer, a task or a question.
  if (draw.chance(0.1)) return { move: 'set-points', target: person, points: draw.whole(100) };
  if (draw.chance(0.1)) return { move: 'transfer', from: person, amount: 1 + draw.whole(5) };
  if (game.current === null) {
    // Cards are bought in part 2 only. In part 1, or if there is no card to buy, a card is drawn.
    const cardId = game.part === 2 && draw.chance(0.5) ? draw.one(game.cards)?.id : undefined;
    return cardId ? { move: 'purchase', cardId } : { move: 'draw' };
  }
  if (game.phase === 'offer') return { move: 'offer' };
  if (game.phase === 'task') {
    if (draw.chance(0.3)) return { move: 'buyout', amount: 1 + draw.whole(3) };
    return { move: 'finish', skip: draw.chance(0.2) };
  }
  // The first question without a rating comes next. With ratings of 4 and null that is question 1;
  // with 4 and 2 it is also 1, but that one is rated already, so the cards are revealed.
  const question = game.ratings[0] === null ? 0 : 1;
  if (game.ratings[question] !== null) return { move: 'reveal' };
  return {
    move: draw.chance(0.5) ? 'rate' : 'answer',
    question,
    rating: draw.one([0, 2, 4, 4] as const) ?? 4,
  };
}

const playing = ({ tableGames }: PairState) => tableGames.some(({ status }) => status === 'playing');

const openGuessGames = ({ guessGames }: PairState) =>
  guessGames.filter(({ endedAt }) => endedAt === undefined);

/**
 * `index` is read from the game as it stands, so the move belongs to the question now open. A game
 * that has ended is not considered.
 */
function guessMove({ state, draw }: Chances, fits: (game: GuessGame) => boolean) {
  const game = draw.one(openGuessGames(state).filter(fits));
  return game && { id: game.id, index: game.index };
}

const tableMoves: Makers<TableGameAction['type']> = {
  TABLE_GAME_START: ({ state, draw }) => {
    // While a game is being played, only about one try in twenty starts another.
    if (playing(state) && draw.chance(0.95)) return undefined;
    // The mode is drawn first, and then a game from those that offer it.
    const mode = draw.chance(0.4) ? 'two-devices' : 'one-device';
    return {
      id: draw.id(),
      gameId:
        draw.one(tableGameIds.filter((gameId) => tableGameList[gameId].modes.includes(mode))) ?? 'alias',
      mode,
      ...(draw.chance(0.5) && { wager }),
      adultConsent: true,
      localConsent: true,
    };
  },
  TABLE_GAME_JOIN: ({ state, draw }) => {
    // An invitation is answered by the other person, so games owned by the active person don't
    // count.
    const id = draw.one(
      state.tableGames.filter(({ status, owner }) => status === 'invited' && owner !== state.activePerson),
    )?.id;
    return id !== undefined && { id, accept: draw.chance(0.8), adultConsent: true };
  },
  TABLE_GAME_CLOSE: seldom(({ state, draw }) => {
    const id = draw.one(state.tableGames.filter(({ status }) => status === 'playing'))?.id;
    return id !== undefined && { id, discard: draw.chance(0.3) };
  }),
  TABLE_GAME_WAGER_DONE: idAmong(({ tableGames }) =>
    tableGames.filter((game) => game.wager && !game.wagerDoneAt && tableGameWinner(game)),
  ),
  TABLE_GAME_REMATCH: ({ state, draw }) => {
    const game = draw.one(state.tableGames.filter(({ tic }) => tic?.result));
    return game && { id: game.id, round: game.round, revision: game.revision };
  },
  TABLE_GAME_MOVE: (chances) =>
    tableMove(chances, ({ tic }) => {
      // Collects the indexes of empty cells: a board that begins with a taken cell and two free
      // ones gives 1, 2 and so on. Once there is a result, no cell is drawn.
      const free = tic?.board.flatMap((mark, cell) => (mark ? [] : cell)) ?? [];
      const index = tic && !tic.result ? chances.draw.one(free) : undefined;
      // Cell 0 is a valid move, so the check is against undefined and not for a truthy value.
      return index !== undefined && { index };
    }),
  TABLE_GAME_DRAW: (chances) =>
    tableMove(
      chances,
      ({ truth }) => truth && !truth.card && { kind: chances.draw.chance(0.5) ? 'truth' : 'dare' },
    ),
  TABLE_GAME_NEXT: (chances) =>
    tableMove(
      chances,
      ({ truth }) => truth?.card && { answer: title(chances), skip: chances.draw.chance(0.2) },
    ),
  TABLE_GAME_ALIAS: (chances) => tableMove(chances, (game) => aliasMove(chances, game)),
  TABLE_GAME_WISH: (chances) => tableMove(chances, (game) => wishCardMove(chances, game)),
};

const guessMoves: Makers<GuessGameAction['type']> = {
  // An open game on one device makes another start rare; open games on two devices don't hold it
  // back.
  GUESS_START: ({ state, draw }) =>
    (draw.chance(0.05) || !openGuessGames(state).some(({ mode }) => mode === 'one-device')) && {
      id: draw.id(),
      collectionId: draw.one(guessCollections)?.id ?? '',
      mode: draw.chance(0.6) ? 'one-device' : 'two-devices',
      adultConsent: true,
      ...(draw.chance(0.5) && { wager }),
    },
  GUESS_JOIN: ({ state, draw }) => {
    const id = draw.one(
      state.guessGames.filter(({ stage, first }) => stage === 'invited' && first !== state.activePerson),
    )?.id;
    return id !== undefined && { id, adultConsent: true };
  },
  GUESS_READY: (chances) =>
    guessMove(chances, ({ stage }) => stage === 'self-ready' || stage === 'guess-ready'),
  GUESS_CHOOSE: (chances) => {
    const { draw } = chances;
    const game = draw.one(
      openGuessGames(chances.state).filter(({ stage }) => stage === 'self' || stage === 'guess'),
    );
    if (!game) return undefined;
    const either = draw.chance(0.5) ? 'self' : 'guess';
    // On two devices either part may be answered while the game is in one of these stages. On one
    // device the part has to be the stage that the game is in.
    const stage = game.mode === 'two-devices' ? either : game.stage === 'self' ? 'self' : 'guess';
    return { id: game.id, index: game.index, stage, option: draw.whole(2) };
  },
  GUESS_NEXT: (chances) => guessMove(chances, ({ stage }) => stage === 'reveal'),
  GUESS_CLOSE: seldom(idAmong(openGuessGames)),
  GUESS_WAGER_DONE: idAmong(({ guessGames }) =>
    guessGames.filter((game) => game.wager && game.stage === 'complete' && !game.wagerDoneAt),
  ),
};

const moves = { ...tableMoves, ...guessMoves };

/** An evening with games on one phone, played to their end. */
function evening({ state, draw, now }: Chances): StoreAction[] {
  const actions: StoreAction[] = [];
  // Closing is left out, so that no game is broken off before its end. The prefix drawn next keeps
  // an evening to one family of games.
  const { TABLE_GAME_CLOSE: _table, GUESS_CLOSE: _guess, ...played } = moves;
  const about = draw.chance(0.5) ? 'TABLE' : 'GUESS';
  const types = (Object.keys(played) as (keyof typeof played)[]).filter((type) => type.startsWith(about));
  const length = draw.chance(0.5) ? 100 : 1 + draw.whole(20);
  let reached = state;
  // Many tries yield nothing, such as a move for a game that hasn't started. The limit of 1000
  // ends the loop even if the wanted length is never reached.
  for (let tries = 0; tries < 1000 && actions.length < length; tries += 1) {
    // Built from `reached` and not from `state`, since every applied move can change the round,
    // revision or index that the next one must name.
    const action = makeAction(moves, draw.one(types) ?? 'GUESS_START', { state: reached, draw, now });
    if (!action || !isLocalGameAction(reached, action)) continue;
    const next = reducer(reached, action);
    // The same object back from the reducer means that it refused the move, so the move isn't
    // recorded.
    if (next !== reached) actions.push(action);
    reached = next;
  }
  return actions;
}

export const gameActions: Makers<(TableGameAction | GuessGameAction | GameAction)['type']> = {
  ...moves,
  GAME_CREATE: (chances) => ({
    game: {
      id: chances.draw.id(),
      title: title(chances),
      author: chances.state.selfName,
      catalogKind: 'question',
      kind: chances.draw.one(['questions', 'choices', 'person'] as const),
      questions: ['Чай|Да|Нет'],
    },
  }),
  ALIAS_WORDS_SAVE: ({ draw }) => ({ words: [`слово ${draw.whole(90)}`, 'подорожник'] }),
  // The list can be empty if no try led to a change.
  LOCAL_GAME_ACTIONS: (chances) => ({ actions: evening(chances) }),
};
