import { useState } from 'react';
import type { TableGame } from '@/domain/records/games';
import { useAutomaticAction } from '@/host/state/useAutomaticAction';
import { askedForRematch } from '@/store/games/tableGameRules';
import { useApp } from '@/store/storeContext';

/**
 * For asking the partner for another match. If both ask at once, the later request is refused, since it names an older
 * `revision` of the game. It is then sent again with the new one.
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
