import type { TableGame } from '@/domain/records/games';

// A game of cards keeps a copy of its whole deck, and all table games travel together with every move in any of
// them. So one that was put away long ago goes without its cards, unless a screen is looking at it.

const WHOLE_FOR = 30 * 86_400_000;

/** The time, and the ids of the games that the phone has open. */
export type GameWatch = { now: number; watched: readonly unknown[] };

export function goesAsSummary(game: TableGame, { now, watched }: GameWatch): boolean {
  const ended = game.status === 'closed' || game.status === 'declined';
  const hasCards = game.wish !== undefined || game.truth !== undefined;
  return ended && hasCards && now - game.updatedAt > WHOLE_FOR && !watched.includes(game.id);
}

export function gameSummary({ wish: _wish, truth: _truth, ...game }: TableGame): TableGame {
  return { ...game, detailsPending: true };
}
