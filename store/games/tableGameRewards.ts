/*
 * Compares a game before and after an action to see whether something worth a reward has just
 * ended. Pairs with rubies are paid for a session, named by a key built from the game, and others
 * get points through the main reducer. Either way the amounts are found by comparing the point
 * history before and after paying, and `withAwards` then writes them into the game. For that,
 * `game` has to be the very object that stands in `state.tableGames`.
 */
import type { TableGame } from '@/domain/records/games';
import type { PairState, Person } from '@/domain/records/pairState';
import type { AwardedPoints } from '@/domain/records/rewards';
import { hasRubies } from '@/domain/rewards/rubies';
import type { Reduce, TableGameAction } from '@/store/actions';
import { awardedSince, awardRubySession } from '@/store/rewards/rubyAwards';
import { tableFinished } from './tableGameRules';
import { darkOneRounds } from './wishCardGame';

/** How many cards of "Искушение", the first game with wish cards, the pair has to play for each reward. */
const CARDS_A_SESSION = 3;

/** Pays the partners if the action has ended a match, a game or a part of it, and notes in the game what was paid. */
export function rewardTableGame(
  state: PairState,
  before: TableGame,
  game: TableGame,
  action: TableGameAction,
  reduce: Reduce,
): PairState {
  // Only the step from unfinished to finished counts, so later actions on a finished match don't
  // pay for it again.
  const matchFinished = tableFinished(game) && !tableFinished(before);
  if (!hasRubies(state)) return matchFinished ? rewardFirstMatch(state, game, action.now, reduce) : state;

  // The round is part of the key for a match, so a rematch in the same game is a session of its
  // own: `table:g1:0`, then `table:g1:1`.
  const session = matchFinished ? `table:${game.id}:${game.round}` : finishedSession(before, game, action);
  if (!session) return state;
  const rewarded = awardRubySession(state, session, `Игра · ${game.title}`, game.updatedAt, 'games');
  return withAwards(rewarded, game, awardedSince(state.pointHistory, rewarded.pointHistory), matchFinished);
}

function finishedSession(before: TableGame, game: TableGame, action: TableGameAction): string | undefined {
  if (game.alias?.phase === 'complete' && before.alias?.phase !== 'complete') return `table:${game.id}`;
  if (game.gameId === 'wish-cards-dark-1') {
    const count = game.wish ? darkOneRounds(game.wish) : 0;
    // The count must have risen in this action. Going from 2 to 3 gives a session, but another
    // action that leaves it at 3 doesn't, although 3 is still divisible.
    const risen = before.wish !== undefined && count > darkOneRounds(before.wish);
    return risen && count % CARDS_A_SESSION === 0 ? `table:${game.id}:cards:${count}` : undefined;
  }
  // The remaining games are paid when they are closed, but not if they are discarded or were never
  // being played.
  const ended = action.type === 'TABLE_GAME_CLOSE' && !action.discard && before.status === 'playing';
  return ended && bothPlayed(game) ? `table:${game.id}` : undefined;
}

/**
 * Skipped cards don't count, and each partner needs at least one other card: five by "me" and none
 * by "partner" isn't enough.
 */
function bothPlayed({ truth, wish }: TableGame): boolean {
  const cards = [...(truth?.history ?? []), ...(wish?.history ?? [])].filter(({ skipped }) => !skipped);
  return cards.some(({ by }) => by === 'me') && cards.some(({ by }) => by === 'partner');
}

/** For pairs that still earn points in place of rubies: pays only each partner's first match of tic-tac-toe. */
function rewardFirstMatch(
  state: PairState,
  game: TableGame,
  now: number | undefined,
  reduce: Reduce,
): PairState {
  // On one phone only the owner is paid.
  const players = game.mode === 'one-device' ? [game.owner] : game.participants;
  const awarded: Partial<AwardedPoints> = {};
  let reached = state;
  for (const person of players) {
    const before = reached.pointHistory;
    // The action names no person, so the one to be paid is made active for the call. `before` is
    // read anew for each person, so that the second isn't credited with the first one's points.
    reached = reduce(
      { ...reached, activePerson: person },
      { type: 'GAME_COMPLETE', id: game.gameId, rewardOnly: true, now },
    );
    awarded[person] = awardedSince(before, reached.pointHistory)[person];
  }
  // Puts back the person who was really active; otherwise the last one paid would remain so.
  return withAwards({ ...reached, activePerson: state.activePerson }, game, awarded, true);
}

function withAwards(
  state: PairState,
  game: TableGame,
  awardedPoints: Partial<Record<Person, number>>,
  matchFinished: boolean,
): PairState {
  const rewarded: TableGame = { ...game, awardedPoints };
  // Only a finished match goes into the history, together with its board, so it can still be shown
  // after the next round has begun.
  if (matchFinished && game.tic) {
    const match = { round: game.round, tic: game.tic, awardedPoints, at: game.updatedAt };
    rewarded.ticHistory = [...(game.ticHistory ?? []), match];
  }
  // Found by identity: with a copy of the game, no entry would match and the awards wouldn't be
  // noted.
  return { ...state, tableGames: state.tableGames.map((each) => (each === game ? rewarded : each)) };
}
