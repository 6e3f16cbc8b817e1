import type { GuessGame, TableGame } from '@/domain/records/games';

// A game keeps a copy of all its cards, words or situations, and the list that a phone gets has all games. So one that
// ended long ago goes without them, unless a screen is looking at it.

const WHOLE_FOR = 30 * 86_400_000;

/** The time, and the ids of the games that the phone has open. */
export type GameWatch = { now: number; watched: readonly unknown[] };

export function summarised(
  games: readonly (TableGame | GuessGame)[],
  { now, watched }: GameWatch,
): Set<string> {
  const old = games.filter((game) => now - (endOf(game) ?? now) > WHOLE_FOR && !watched.includes(game.id));
  return new Set(old.map(({ id }) => id));
}

/** When the next game turns into a summary; undefined if none will. */
export function nextSummary(games: readonly (TableGame | GuessGame)[], now: number): number | undefined {
  const times = games.flatMap((game) => endOf(game) ?? []).map((end) => end + WHOLE_FOR);
  const next = Math.min(...times.filter((time) => time >= now));
  return Number.isFinite(next) ? next : undefined;
}

function endOf(game: TableGame | GuessGame): number | undefined {
  if (!('gameId' in game)) return game.endedAt;
  // A word game that was played to its end need not be closed: its phase tells that it has ended.
  const ended = game.status === 'closed' || game.status === 'declined' || game.alias?.phase === 'complete';
  return ended ? game.updatedAt : undefined;
}

export function tableGameSummary(game: TableGame): TableGame {
  const { wish: _wish, truth: _truth, alias: _alias, ticHistory: _history, ...summary } = game;
  return { ...summary, detailsPending: true };
}

export const guessGameSummary = (game: GuessGame): GuessGame => ({
  ...game,
  situations: [],
  detailsPending: true,
});
