import { useContext, useEffect } from 'react';
import { notifications } from '@/platform/notifications/notifications';
import { GameSessionContext, PartnerUpdatesContext } from './activityContexts';

/** While active, news from the partner arrives sooner: for screens that wait for them. */
export function usePartnerUpdates(active: boolean) {
  const watch = useContext(PartnerUpdatesContext);
  useEffect(() => (active ? watch?.() : undefined), [active, watch]);
}

/** Keeps the game that a screen shows fresh. Whoever has it open isn't called to it. */
export function useGameSession(gameId: string | null | undefined, refreshNow: boolean) {
  const watch = useContext(GameSessionContext);
  useEffect(() => (gameId ? watch?.(gameId, refreshNow) : undefined), [gameId, refreshNow, watch]);
  useEffect(() => {
    if (!gameId) return;
    return notifications.holdBack(({ content }) => String(content.data?.targetId).endsWith(`:${gameId}`));
  }, [gameId]);
}
