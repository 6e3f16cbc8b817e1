import { useApp } from '@/store/storeContext';
import { useGameExit } from './useGameExit';

/** Who leaves a table game that is under way gives it up, for both. */
export function useTableExit(id: string, guard = true) {
  const { dispatch } = useApp();
  return useGameExit(guard, () => dispatch({ type: 'TABLE_GAME_CLOSE', id, discard: true }));
}
