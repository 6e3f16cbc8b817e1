import { serverNow } from '@/domain/base/clocks';
import type { TableGame } from '@/domain/records/games';

/** How long an invitation to tic-tac-toe on two phones stays open, in ms. */
export const GAME_INVITATION_TTL = 10 * 60_000;

/** The keys of a game's card in the dialogue. */
export const tableGameKey = (id: string): string => `table-game:${id}`;
export const guessGameKey = (id: string): string => `guess-game:${id}`;

export const PARTNER_JOINED = 'Партнёр присоединился к игре';

/** Whether the invitation to this game runs out. Other games wait for the partner without a limit. */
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
