import { useState } from 'react';
import type { TableGame } from '@/domain/records/games';
import { useAutomaticAction } from '@/host/state/useAutomaticAction';
import { askedForRematch } from '@/store/games/tableGameRules';
import { useApp } from '@/store/storeContext';

/**
 * The wish for another match. When both ask at once, the store refuses the later request as made on an older
 * copy. The wish stands all the same, so it is sent again for the newer one.
 */
export function useRematch(game: TableGame) {
  const { state } = useApp();
  const { id, round, revision, status } = game;
  const [wishedIn, setWishedIn] = useState<number>();
  const asked = askedForRematch(game, state.activePerson);
  const unheard = wishedIn === round && status === 'playing' && !asked;
  useAutomaticAction(unheard ? { type: 'TABLE_GAME_REMATCH', id, round, revision } : undefined);
  return { asked, ask: () => setWishedIn(round) };
}
