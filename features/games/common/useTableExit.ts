import type { TableGame } from '@/domain/records/games';
import { useApp } from '@/store/storeContext';
import type { ExitCost } from './GameExitSheet';
import { useGameExit } from './useGameExit';

/** Wish cards have no last round: whoever leads when the game is left has won the wager. */
export const exitCost = ({ wager, wish }: TableGame): ExitCost =>
  wager && wish?.completed ? 'wager' : 'progress';

/**
 * Who leaves a table game that is under way gives it up, for both. `requestEnd` asks as well, but leaves the sheet open,
 * where the game then shows how it has ended.
 *
 * @param cost with a wager somebody owes something then, and whoever leaves is shown what
 */
export function useTableExit(id: string, guard = true, cost?: ExitCost) {
  const { dispatch } = useApp();
  const leave = () => dispatch({ type: 'TABLE_GAME_CLOSE', id, discard: true });
  const exit = useGameExit(guard, leave, undefined, cost);
  const requestEnd = () => exit.beforeClose((then) => then?.());
  return { ...exit, requestEnd, beforeClose: cost === 'wager' ? requestEnd : exit.beforeClose };
}
