import { cardKind } from '@/domain/dialogue/cardKind';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { TableGame } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';
import { gameInvitationExpired, guessGameOf, tableGameOf } from '@/store/games/gameInvitations';
import { reduceGuessGame } from '@/store/games/guessGame';
import { awaitedPlayer, tableFinished } from '@/store/games/tableGameRules';
import { reduceTableGame } from '@/store/games/tableGames';

/**
 * Calls off the game to which a card invites when somebody deletes it. Otherwise one of the two would wait for the other,
 * who has nothing to press any more.
 */
export function callOff(state: PairState, message: ChatMessage, now: number): PairState {
  // A forwarded copy of a card invites nobody.
  if (message.from !== 'system') return state;
  // Each list is searched only for its own cards: the server reads it when something looks into it.
  switch (cardKind(message)) {
    case 'table-game': {
      const game = tableGameOf(state, message);
      return game && isOffered(game, now) ? leaveTable(state, game, now) : state;
    }
    case 'guess-game': {
      const game = guessGameOf(state, message);
      return game?.stage === 'invited'
        ? reduceGuessGame(state, { type: 'GUESS_CLOSE', id: game.id, now })
        : state;
    }
    default:
      return state;
  }
}

/** Whether one of the two can still agree: to the game, or to another match. */
function isOffered(game: TableGame, now: number): boolean {
  if (game.status === 'invited') return !gameInvitationExpired(game, now);
  return tableFinished(game) && awaitedPlayer(game) !== undefined;
}

function leaveTable(state: PairState, { id, status, owner }: TableGame, now: number): PairState {
  const declines = status === 'invited' && owner !== state.activePerson;
  return reduceTableGame(
    state,
    declines
      ? { type: 'TABLE_GAME_JOIN', id, accept: false, now }
      : { type: 'TABLE_GAME_CLOSE', id, discard: true, now },
    // Nobody is paid for a game that is called off, so nothing else follows from it.
    (same) => same,
  );
}
