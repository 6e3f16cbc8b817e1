import { keepSoFar } from '@/domain/base/copies';
import type { PairState } from '@/domain/records/pairState';
import type { ActionOf, Reduce, StoreAction } from './actions';

/**
 * A game on one phone is played by both partners in turn, on the phone of whoever started it. That phone collects the
 * moves, and sends several to the server at once, as "LOCAL_GAME_ACTIONS".
 */

/** How many moves of a game may be sent to the server at once. */
export const BATCH_LIMIT = 100;

/** Whether an action is a move of a game on one phone, made on the phone that the game belongs to. */
export function isLocalGameAction(state: PairState, action: StoreAction): boolean {
  const type: unknown = action?.type;
  if (typeof type !== 'string') return false;
  switch (action.type) {
    case 'GUESS_START':
      return (action.mode ?? 'one-device') === 'one-device';
    case 'TABLE_GAME_START':
      return action.mode === 'one-device';
    case 'GUESS_WAGER_DONE':
    case 'GUESS_CLOSE':
    case 'GUESS_READY':
    case 'GUESS_CHOOSE':
    case 'GUESS_NEXT': {
      const game = state.guessGames.find(({ id }) => id === action.id);
      return Boolean(
        game && (game.mode ?? 'one-device') === 'one-device' && game.first === state.activePerson,
      );
    }
    // Joining is for games on two phones.
    case 'TABLE_GAME_JOIN':
      return false;
    default: {
      // Goes by the prefix, so that it also accepts moves which only a newer version knows. Otherwise `reduceLocalGames`
      // would refuse all moves that were sent with them.
      if (!type.startsWith('TABLE_GAME_')) return false;
      const { id: gameId } = action as ActionOf<'TABLE_GAME_MOVE'>;
      const game = state.tableGames.find(({ id }) => id === gameId);
      return game?.mode === 'one-device' && game.owner === state.activePerson;
    }
  }
}

/** Whether the moves so far should be sent: a round or the whole game is over. */
export function localGameCheckpoint(stateAfter: PairState, action: StoreAction): boolean {
  switch (action.type) {
    case 'GUESS_NEXT':
    case 'GUESS_CLOSE':
    case 'GUESS_WAGER_DONE':
    case 'TABLE_GAME_NEXT':
    case 'TABLE_GAME_CLOSE':
    case 'TABLE_GAME_WAGER_DONE':
      return true;
    case 'TABLE_GAME_ALIAS':
      return action.move === 'next';
    case 'TABLE_GAME_WISH':
      return action.move === 'finish' || action.move === 'buyout';
    case 'TABLE_GAME_MOVE':
      return Boolean(stateAfter.tableGames.find(({ id }) => id === action.id)?.tic?.result);
    default:
      return false;
  }
}

/** Takes either all moves or none: it refuses a batch that contains anything but moves of games on one phone. */
export function reduceLocalGames(state: PairState, actions: StoreAction[], reduce: Reduce): PairState {
  if (!Array.isArray(actions) || actions.length < 1 || actions.length > BATCH_LIMIT) return state;
  // If a later move is refused, `state` is returned. So the moves before it must not change its lists in place.
  keepSoFar();
  let reached = state;
  for (const action of actions) {
    if (!isLocalGameAction(reached, action)) return state;
    reached = reduce(reached, action);
  }
  return reached;
}
