import { useContext, useEffect } from 'react';
import { notifications } from '@/platform/notifications/notifications';
import { GameSessionContext, PartnerUpdatesContext } from './activityContexts';

/** For screens that wait for the partner: while active, what the partner does arrives here sooner. */
export function usePartnerUpdates(active: boolean) {
  const watch = useContext(PartnerUpdatesContext);
  useEffect(() => (active ? watch?.() : undefined), [active, watch]);
}

/** Keeps the game that a screen shows up to date. Meanwhile the phone shows no notifications that call to this game. */
export function useGameSession(gameId: string | null | undefined, refreshNow: boolean) {
  const watch = useContext(GameSessionContext);
  useEffect(() => (gameId ? watch?.(gameId, refreshNow) : undefined), [gameId, refreshNow, watch]);
  useEffect(() => {
    if (!gameId) return;
    return notifications.holdBack(({ content }) => String(content.data?.targetId).endsWith(`:${gameId}`));
  }, [gameId]);
}
