import { serverNow } from '@/domain/base/clocks';
import type { TableGame } from '@/domain/records/games';

/** How long a partner may take to join a game for two phones that both play at once. */
export const GAME_INVITATION_TTL = 10 * 60_000;

export const PARTNER_JOINED = 'Партнёр присоединился к игре';

/** Other games wait for the partner without a limit. */
export function timedGameInvitation({ gameId, mode }: Pick<TableGame, 'gameId' | 'mode'>): boolean {
  return gameId === 'tic-tac-toe' && mode === 'two-devices';
}

export function gameInvitationExpiresAt({ createdAt }: Pick<TableGame, 'createdAt'>): number {
  return createdAt + GAME_INVITATION_TTL;
}

export function gameInvitationExpired(
  game: Pick<TableGame, 'gameId' | 'mode' | 'status' | 'createdAt'>,
  now: number = serverNow(),
): boolean {
  return timedGameInvitation(game) && game.status === 'invited' && now >= gameInvitationExpiresAt(game);
}
