import { useApp } from '@/store/storeContext';
import { useGameExit } from './useGameExit';

/**
 * Who leaves a table game that is under way gives it up, for both. `requestEnd` asks as well, but leaves the sheet open,
 * where the game then shows how it has ended.
 */
export function useTableExit(id: string, guard = true) {
  const { dispatch } = useApp();
  const exit = useGameExit(guard, () => dispatch({ type: 'TABLE_GAME_CLOSE', id, discard: true }));
  return { ...exit, requestEnd: () => exit.beforeClose((then) => then?.()) };
}
