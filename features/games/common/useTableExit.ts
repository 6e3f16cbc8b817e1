import type { TableGame } from '@/domain/records/games';
import { useApp } from '@/store/storeContext';
import { useGameExit } from './useGameExit';

/** Cards have no last one: whoever leads when the game is left has won the wager. */
export const leavingDecides = ({ wager, wish }: TableGame): boolean => Boolean(wager && wish?.completed);

/**
 * Who leaves a table game that is under way gives it up, for both. `requestEnd` asks as well, but leaves the sheet open,
 * where the game then shows how it has ended.
 *
 * @param decides whether leaving makes somebody owe something: then whoever leaves is shown what
 */
export function useTableExit(id: string, guard = true, decides = false) {
  const { dispatch } = useApp();
  const exit = useGameExit(guard, () => dispatch({ type: 'TABLE_GAME_CLOSE', id, discard: true }));
  const requestEnd = () => exit.beforeClose((then) => then?.());
  return { ...exit, requestEnd, beforeClose: decides ? requestEnd : exit.beforeClose };
}
