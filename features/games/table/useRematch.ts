import { useEffect, useState } from 'react';
import type { TableGame } from '@/domain/records/games';
import { askedForRematch } from '@/store/games/tableGameRules';
import { useApp } from '@/store/storeContext';

/**
 * The wish for another match. When both ask at once, the store refuses the later request as made on an older
 * copy. The wish stands all the same, so it is sent again for the newer one.
 */
export function useRematch(game: TableGame) {
  const { state, dispatch } = useApp();
  const { id, round, revision, status } = game;
  const [wishedIn, setWishedIn] = useState<number>();
  const asked = askedForRematch(game, state.activePerson);
  const unheard = wishedIn === round && status === 'playing' && !asked;
  useEffect(() => {
    if (unheard) dispatch({ type: 'TABLE_GAME_REMATCH', id, round, revision });
  }, [unheard, id, round, revision, dispatch]);
  return { asked, ask: () => setWishedIn(round) };
}
