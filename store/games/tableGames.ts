/*
 * Turns each action on a table game into the next state of the pair. `start` adds a game or joins
 * two invitations, while the other actions find their game and go through `change`, which hands
 * the moves within a match to `move`. A refused action gives back the very same object, and by
 * this identity the reducer knows that there is nothing to count, announce or pay. After an
 * accepted one it raises the revision, then announces the change, publishes a wager and gives the
 * reward, each step working on the state that the one before it left.
 */
import { serverNow } from '@/domain/base/clocks';
import { mayPlayAdult } from '@/domain/pair/adultContent';
import { otherPerson } from '@/domain/pair/persons';
import type { TableGame, TruthOrDareGame } from '@/domain/records/games';
import type { PairState, Person } from '@/domain/records/pairState';
import type { ActionOf, Reduce, TableGameAction } from '@/store/actions';
import { isEarlier } from '@/store/sessions/beginnings';
import { moveAliasGame, newAliasGame } from './aliasGame';
import { drawCard, newCardDraw } from './cardDraw';
import { gameInvitationExpired } from './gameInvitations';
import { agreedWager, publishGameWager, wagerWinner } from './gameWagers';
import { randomFor } from './seededRandom';
import { isTableGame, tableGameList, tableTitle } from './tableGameList';
import { announce } from './tableGameNotices';
import { rewardTableGame } from './tableGameRewards';
import { activeTableGame, canPlayTable, tableDraftKey } from './tableGameRules';
import { dareCards, truthCards } from './texts/questions';
import { newTicTacToe, nextTicTacToe, ticTacToeMove } from './ticTacToe';
import { moveWishCardGame, newWishCardGame } from './wishCardGame';

/**
 * Counted after the blanks around the answer are cut off: 3000 characters pass, 3001 are refused.
 */
const ANSWER_LIMIT = 3000;

/**
 * The games that the partners play in turn. Moves use optimistic locking: each names the round and the revision that it was
 * made on, and of two moves made at once on two phones, the first one counts.
 */
export function reduceTableGame(state: PairState, action: TableGameAction, reduce: Reduce): PairState {
  const now = action.now ?? serverNow();
  if (action.type === 'TABLE_GAME_START') return start(state, action, now, reduce);

  const person = state.activePerson;
  const game = state.tableGames.find(({ id }) => id === action.id);
  if (!game || (game.mode === 'one-device' && game.owner !== person)) return state;
  const next = change(state, game, action, now);
  if (next === game) return state;

  // Each accepted action raises the revision by one, not only the moves: an invitation starts at
  // 0, joining makes it 1, and the first move 2.
  const changed = { ...next, revision: game.revision + 1, updatedAt: now };
  let reached: PairState = {
    ...state,
    tableGames: state.tableGames.map((each) => (each === game ? changed : each)),
  };
  if (action.type === 'TABLE_GAME_NEXT') reached = withoutDraft(reached, game);
  // On one phone there is no other device to notify, and a fulfilled wager is no call to move.
  const quiet = game.mode === 'one-device' || action.type === 'TABLE_GAME_WAGER_DONE';
  reached = announce(reached, changed, now, quiet ? undefined : otherPerson(person), action.type);
  reached = publishWager(reached, game, changed, now);
  return rewardTableGame(reached, game, changed, action, reduce);
}

function start(
  state: PairState,
  action: ActionOf<'TABLE_GAME_START'>,
  now: number,
  reduce: Reduce,
): PairState {
  const { id, gameId, mode } = action;
  const owner = state.activePerson;
  const oneDevice = mode === 'one-device';
  // Has to come before the lookup in the list: for an unknown id there would be no `modes` to
  // search, and the next lines would throw.
  if (!isTableGame(gameId)) return state;
  const { adult, modes } = tableGameList[gameId];
  if (!modes.includes(mode)) return state;
  // The id has to be new, because later actions find their game by it and would reach only the
  // first of two.
  if (typeof id !== 'string' || !id || state.tableGames.some((game) => game.id === id)) return state;
  // When the two share one phone, the partner has to agree as well.
  const consent = action.adultConsent === true && (!oneDevice || action.localConsent === true);
  if (adult && !mayPlayAdult(state, consent)) return state;

  const wager = agreedWager(action.wager);
  const game: TableGame = {
    id,
    gameId,
    title: tableTitle(gameId),
    mode,
    owner,
    participants: oneDevice ? ['me', 'partner'] : [owner],
    status: oneDevice ? 'playing' : 'invited',
    round: 0,
    revision: 0,
    createdAt: now,
    updatedAt: now,
    rematchBy: [],
    ...(wager && { wager }),
    ...newBody(state, id, gameId),
  };
  const open = activeTableGame(state, gameId, mode, now);
  if (open) return meet(state, open, game);

  // Earlier games may still be open at their results. They end now: nobody is to be asked for another match there.
  const left = state.tableGames
    .filter((each) => each.gameId === gameId && each.mode === mode && each.status === 'playing')
    .reduce(
      (ended, { id: last }) => reduceTableGame(ended, { type: 'TABLE_GAME_CLOSE', id: last, now }, reduce),
      state,
    );
  // A game on the partner's phone can pass the filter above as well, but the reducer refuses to
  // close it for anybody except its owner.
  const started = { ...left, tableGames: [...left.tableGames, game] };
  return announce(started, game, now, oneDevice ? undefined : otherPerson(owner), action.type);
}

/**
 * Both have invited each other, so the match begins at once. But if the two invitations name different wagers, the
 * earlier one stays open, since nobody plays for a wager that they haven't seen.
 */
function meet(state: PairState, open: TableGame, game: TableGame): PairState {
  if (open.status !== 'invited' || open.owner === game.owner) return state;
  // Both invitations must have been open at the same moment. `activeTableGame` has checked that
  // the open one still held when the new one was made. This is the opposite case, in which the new
  // one carries the earlier time and had lapsed before the other was made.
  if (gameInvitationExpired(game, open.createdAt)) return state;
  const leads = isEarlier({ by: game.owner, at: game.createdAt }, { by: open.owner, at: open.createdAt });
  // Two invitations without a wager agree too, since both values are `undefined`.
  const agree = open.wager === game.wager;
  if (!agree && !leads) return state;
  const now = Math.max(game.createdAt, open.updatedAt);
  // The earlier invitation gives the content, but the id is always that of the open game, so that
  // actions which name it still find it. If the wagers differ, the game stays an invitation, now
  // with the owner and the wager of the earlier one.
  const met: TableGame = {
    ...(leads ? game : open),
    id: open.id,
    ...(agree && {
      status: 'playing',
      participants: ['me', 'partner'],
      revision: open.revision + 1,
      updatedAt: now,
    }),
  };
  const tableGames = state.tableGames.map((each) => (each === open ? met : each));
  const told = agree ? 'TABLE_GAME_JOIN' : 'TABLE_GAME_START';
  return announce({ ...state, tableGames }, met, now, otherPerson(game.owner), told);
}

function newBody(
  { activePerson, aliasWords }: PairState,
  id: string,
  gameId: TableGame['gameId'],
): Pick<TableGame, 'alias' | 'tic' | 'truth' | 'wish'> {
  switch (gameId) {
    case 'alias':
      return { alias: newAliasGame(id, activePerson, aliasWords) };
    case 'tic-tac-toe':
      return { tic: newTicTacToe() };
    case 'truth-or-dare':
      return { truth: newTruthOrDare(activePerson) };
    default:
      return { wish: newWishCardGame(gameId, activePerson) };
  }
}

/**
 * The game carries its own copy of the cards. `card` and the history hold only an index, which
 * keeps its meaning in a running game even when the lists of texts change.
 */
function newTruthOrDare(turn: Person): TruthOrDareGame {
  return {
    turn,
    card: null,
    decks: { truth: newCardDraw(), dare: newCardDraw() },
    cards: { truth: [...truthCards], dare: [...dareCards] },
    completed: 0,
    history: [],
  };
}

/** The game after the action, or the very same one when the action is refused. */
function change(
  state: PairState,
  game: TableGame,
  action: Exclude<TableGameAction, { type: 'TABLE_GAME_START' }>,
  now: number,
): TableGame {
  const person = state.activePerson;
  const takesPart = game.participants.includes(person);
  switch (action.type) {
    case 'TABLE_GAME_WAGER_DONE': {
      // Can be done once for each match, and only after there is a winner. A rematch removes
      // `wagerDoneAt`, so the next match can be settled again.
      const owed = game.wager && game.wagerDoneAt === undefined && wagerWinner(game);
      return owed && takesPart ? { ...game, wagerDoneAt: now } : game;
    }
    case 'TABLE_GAME_JOIN':
      if (game.status !== 'invited' || person === game.owner || gameInvitationExpired(game, now)) return game;
      // Stands before the check for adult games, because declining needs no consent.
      if (!action.accept) return { ...game, status: 'declined' };
      if (tableGameList[game.gameId].adult && !mayPlayAdult(state, action.adultConsent === true)) return game;
      return { ...game, status: 'playing', participants: ['me', 'partner'] };
    case 'TABLE_GAME_CLOSE': {
      const open = game.status === 'invited' || game.status === 'playing';
      const mayClose = takesPart || (game.status === 'invited' && action.discard);
      return open && mayClose ? { ...game, status: 'closed' } : game;
    }
    default:
      return move(game, action, person, now);
  }
}

type TableMove = Extract<TableGameAction, { revision: number }>;

function move(game: TableGame, action: TableMove, person: Person, now: number): TableGame {
  const { id, round, revision, tic, truth, alias, wish } = game;
  if (game.status !== 'playing' || action.round !== round || action.revision !== revision) return game;
  // Comes before `canPlayTable`, since after a result either player may ask, whoever's turn it is.
  if (action.type === 'TABLE_GAME_REMATCH') return rematch(game, person);
  if (!canPlayTable(game, person)) return game;

  switch (action.type) {
    case 'TABLE_GAME_ALIAS': {
      // If the game has no such body, both sides of the comparison are `undefined`, and the action
      // counts as refused. The other moves work the same way.
      const next = alias && moveAliasGame(alias, action, now, id);
      return next === alias ? game : { ...game, alias: next };
    }
    case 'TABLE_GAME_MOVE': {
      const next = tic && ticTacToeMove(tic, action.index);
      return next === tic ? game : { ...game, tic: next };
    }
    case 'TABLE_GAME_WISH': {
      // The seed comes from the game and not from chance, so the same move on the same revision
      // gives the same outcome wherever it is worked out.
      const next = wish && moveWishCardGame(wish, action, now, randomFor(`${id}:${round}:${revision}`));
      if (next === wish) return game;
      return { ...game, wish: next, round: action.move === 'finish' ? round + 1 : round };
    }
    case 'TABLE_GAME_DRAW': {
      const { kind } = action;
      // `kind` is compared with the two names before it serves as a key, so a name like
      // `constructor` never reaches `truth.cards`.
      if (!truth || truth.card || (kind !== 'truth' && kind !== 'dare') || !truth.cards[kind].length) {
        return game;
      }
      const random = randomFor(`${id}:${round}:${revision}:${kind}`);
      const { index, state } = drawCard(truth.decks[kind], truth.cards[kind].length, random);
      return {
        ...game,
        truth: { ...truth, card: { kind, index }, decks: { ...truth.decks, [kind]: state } },
      };
    }
    case 'TABLE_GAME_NEXT': {
      const answered = truth && answerCard(truth, action, game.mode === 'two-devices', now);
      return answered === truth ? game : { ...game, truth: answered, round: round + 1 };
    }
    default:
      // Fails to compile as soon as a new kind of move has no case here.
      action satisfies never;
      return game;
  }
}

function answerCard(
  truth: TruthOrDareGame,
  action: ActionOf<'TABLE_GAME_NEXT'>,
  written: boolean,
  at: number,
): TruthOrDareGame {
  const { card, turn } = truth;
  const answer = typeof action.answer === 'string' ? action.answer.trim() : '';
  if (!card || answer.length > ANSWER_LIMIT) return truth;
  // On one phone the person tells the truth aloud. On two phones they have to write it.
  if (written && card.kind === 'truth' && !answer && !action.skip) return truth;
  const entry = {
    ...card,
    by: turn,
    ...(answer && { answer }),
    ...(action.skip && { skipped: true }),
    at,
  };
  // A skipped card passes the turn as well but isn't counted: one card played and one skipped give
  // `completed` 1 and two entries in the history.
  return {
    ...truth,
    turn: otherPerson(turn),
    card: null,
    completed: truth.completed + (action.skip ? 0 : 1),
    history: [...truth.history, entry],
  };
}

/** On two phones both have to ask for the next match. */
function rematch(game: TableGame, person: Person): TableGame {
  const { tic, participants, rematchBy = [] } = game;
  if (!tic?.result || !participants.includes(person) || rematchBy.includes(person)) return game;
  const asked = [...rematchBy, person];
  if (game.mode === 'two-devices' && asked.length < 2) return { ...game, rematchBy: asked };
  // Points and a fulfilled wager belong to the match that is over. The wager itself and the
  // history of matches stay in `rest` and hold for the next one.
  const { awardedPoints: _awarded, wagerDoneAt: _done, ...rest } = game;
  return { ...rest, tic: nextTicTacToe(tic), round: game.round + 1, rematchBy: [] };
}

/** `game` has to be as it was before the move, since the key of the draft contains its `round`. */
function withoutDraft(state: PairState, game: TableGame): PairState {
  const key = tableDraftKey(game);
  const drafts = { ...state.questionDrafts[key], [state.activePerson]: '' };
  return { ...state, questionDrafts: { ...state.questionDrafts, [key]: drafts } };
}

function publishWager(state: PairState, before: TableGame, game: TableGame, now: number): PairState {
  const winner = wagerWinner(game);
  // Publishes only at the step where the winner becomes known. When the game is closed later, the
  // winner was known before, so no second message appears.
  if (!winner || wagerWinner(before) !== undefined) return state;
  // Only tic-tac-toe has several matches in one game, so its second match gets `table:g:1`. In the
  // other games the round counts cards, and the key keeps 0.
  const match = game.gameId === 'tic-tac-toe' ? game.round : 0;
  return publishGameWager(state, `table:${game.id}:${match}`, game.wager, otherPerson(winner), now);
}
