import type { TableGame, WishCardGame } from '@/domain/records/games';
import type { StoreAction, WishCardMove } from '@/store/actions';
import { moveReference } from '@/store/games/tableGameRules';

export type WishSessionProps = { game: TableGame; wish: WishCardGame; onClose: () => void };

export const wishAction = (game: TableGame, move: WishCardMove): StoreAction => ({
  type: 'TABLE_GAME_WISH',
  ...moveReference(game),
  ...move,
});

/** The number of points that was typed. Anything but one to four digits gives NaN, which fails every comparison. */
export const typedPoints = (text: string): number =>
  /^\d{1,4}$/.test(text.trim()) ? Number(text) : Number.NaN;
