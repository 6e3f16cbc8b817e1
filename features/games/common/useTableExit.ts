import type { TableGame } from '@/domain/records/games';
import { useApp } from '@/store/storeContext';
import type { ExitCost } from './GameExitSheet';
import { useGameExit } from './useGameExit';

/** Once a wish card was completed, whoever leads when the game is left has won the wager. */
export const exitCost = ({ wager, wish }: TableGame): ExitCost =>
  wager && wish?.completed ? 'wager' : 'progress';

/**
 * Asks before a person leaves an unfinished table game, since that ends it for both partners. `requestEnd` asks as
 * well, but leaves the sheet open, so that it can show how the game has ended.
 *
 * @param cost what is lost by leaving. With "wager" the sheet always stays open, to show who owes what
 */
export function useTableExit(id: string, guard = true, cost?: ExitCost) {
  const { dispatch } = useApp();
  const leave = () => dispatch({ type: 'TABLE_GAME_CLOSE', id, discard: true });
  const exit = useGameExit(guard, leave, undefined, cost);
  const requestEnd = () => exit.beforeClose((then) => then?.());
  return { ...exit, requestEnd, beforeClose: cost === 'wager' ? requestEnd : exit.beforeClose };
}
