import type { TableGameId } from '@/domain/records/games';
import type { BrowseRequest } from '@/host/tabs/openRequests';
import { isTableGame } from '@/store/games/tableGameList';

/** What an id stands for that is to be opened as a game. */
export type NamedGame =
  /** Without either, the guessing game itself asks for a collection. */
  | { screen: 'guess'; collectionId?: string; sessionId?: string }
  | { screen: 'table'; id: TableGameId }
  /** Of the catalogue, built in, or written by the pair. */
  | { screen: 'activity' }
  | { screen: 'gone' };

export function namedGame(id: string): NamedGame {
  const after = (prefix: string) => (id.startsWith(prefix) ? id.slice(prefix.length) : undefined);
  const guess = { collectionId: after('guess:'), sessionId: after('guess-session:') };
  if (id === 'guess-game' || guess.collectionId !== undefined || guess.sessionId !== undefined) {
    return { screen: 'guess', ...guess };
  }
  if (isTableGame(id)) return { screen: 'table', id };
  // Once the pair could write games of their own here, and old messages still lead to it.
  return { screen: id === 'builder' ? 'gone' : 'activity' };
}

/** The deck of the browser in which a game is found. Others open by themselves. */
export function deckOfGame(id: string): Omit<BrowseRequest, 'serial'> | undefined {
  const game = namedGame(id);
  if (game.screen === 'guess' && game.collectionId !== undefined) {
    return { section: 'guess', startKey: `game:${id}` };
  }
  // Its scenes are a collection of their own.
  return id === 'wish-cards-dark-2' ? { section: 'collection', collectionId: 'tabu' } : undefined;
}
