/*
 * Flattens the catalogue's sections into one list of tiles: games in the order of their sections,
 * then a tile for each section of the kind 'guess'.
 */
import { activityCatalog } from '@/domain/activities/builtInGames';
import type { CatalogueSection } from '@/domain/catalogue/types';
import type { TileCollection } from '@/features/activities/tiles/tileProps';

export type GameTile = { kind: 'game' | 'guess'; collection: TileCollection; adult: boolean };

/** The built-in games that the sections list, and after them the guessing game. */
export function gameTiles(sections: readonly CatalogueSection[]): GameTile[] {
  // An id that `activityCatalog` doesn't know becomes an empty list, so it drops out without
  // leaving a gap. An id listed twice gives two tiles.
  const games = sections
    .flatMap((section) => (section.kind === 'games' ? section.gameIds : []))
    .flatMap((id) => activityCatalog.find((game) => game.id === id) ?? [])
    .map(({ id, title, icon, tier }): GameTile => {
      // Any tier other than 'classic' counts as adult.
      return { kind: 'game', collection: { id, title, cover: { icon } }, adult: tier !== 'classic' };
    });
  const guesses = sections
    .filter((section) => section.kind === 'guess')
    .map(({ id, title }): GameTile => {
      return { kind: 'guess', collection: { id, title, cover: { icon: 'users' } }, adult: false };
    });
  return [...games, ...guesses];
}
