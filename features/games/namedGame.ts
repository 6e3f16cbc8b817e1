import type { TableGameId } from '@/domain/records/games';
import type { BrowseRequest } from '@/host/tabs/openRequests';
import { isTableGame } from '@/store/games/tableGameList';

/** The kind of game that an id stands for, and with it the screen that opens it. */
export type NamedGame =
  /** The guessing game. Without a collection or a session, its screen lets the person choose a collection. */
  | { screen: 'guess'; collectionId?: string; sessionId?: string }
  | { screen: 'table'; id: TableGameId }
  /** An activity that is in the catalogue, built in, or written by the pair. */
  | { screen: 'activity' }
  | { screen: 'gone' };

export function namedGame(id: string): NamedGame {
  const after = (prefix: string) => (id.startsWith(prefix) ? id.slice(prefix.length) : undefined);
  const guess = { collectionId: after('guess:'), sessionId: after('guess-session:') };
  if (id === 'guess-game' || guess.collectionId !== undefined || guess.sessionId !== undefined) {
    return { screen: 'guess', ...guess };
  }
  if (isTableGame(id)) return { screen: 'table', id };
  // Old messages link to "builder", a screen for writing games that doesn't exist any more.
  return { screen: id === 'builder' ? 'gone' : 'activity' };
}

/** The deck of the activity browser in which a game opens. Undefined for games that open on their own. */
export function deckOfGame(id: string): Omit<BrowseRequest, 'serial'> | undefined {
  const game = namedGame(id);
  if (game.screen === 'guess' && game.collectionId !== undefined) {
    return { section: 'guess', startKey: `game:${id}` };
  }
  // The scenes of this card game are also a collection of the catalogue. The collection opens in place of the game.
  return id === 'wish-cards-dark-2' ? { section: 'collection', collectionId: 'tabu' } : undefined;
}
