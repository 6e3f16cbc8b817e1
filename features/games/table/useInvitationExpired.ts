import type { TableGame } from '@/domain/records/games';
import { useReached } from '@/platform/running/useNow';
import { gameInvitationExpiresAt, timedGameInvitation } from '@/store/games/gameInvitations';

/** Whether the time of an invitation is up. The component that uses this hook is drawn again at that moment. */
export function useInvitationExpired(game: TableGame | null): boolean {
  const waits = game?.status === 'invited' && timedGameInvitation(game);
  return useReached(waits ? gameInvitationExpiresAt(game) : undefined);
}
