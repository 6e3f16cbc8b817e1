import type { TableGame } from '@/domain/records/games';
import { useReached } from '@/platform/running/useNow';
import { gameInvitationExpiresAt, timedGameInvitation } from '@/store/games/gameInvitations';

/** As `gameInvitationExpired`, for components: they are drawn again at the moment when the invitation runs out. */
export function useInvitationExpired(game: TableGame | null): boolean {
  const waits = game?.status === 'invited' && timedGameInvitation(game);
  return useReached(waits ? gameInvitationExpiresAt(game) : undefined);
}
