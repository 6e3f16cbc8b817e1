import { serverNow } from '@/domain/base/clocks';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { GuessGame, TableGame } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';

/** How long an invitation to tic-tac-toe on two phones stays open, in ms. */
export const GAME_INVITATION_TTL = 10 * 60_000;

/** The keys of a game's card in the dialogue. */
export const tableGameKey = (id: string): string => `table-game:${id}`;
export const guessGameKey = (id: string): string => `guess-game:${id}`;

/** The game of a card in the dialogue. A forwarded copy of the card has the same one. */
export const tableGameOf = ({ tableGames }: PairState, { targetId }: ChatMessage): TableGame | undefined =>
  tableGames.find(({ id }) => targetId === tableGameKey(id));
export const guessGameOf = ({ guessGames }: PairState, { gameId }: ChatMessage): GuessGame | undefined =>
  guessGames.find(({ id }) => gameId === `guess-session:${id}`);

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
