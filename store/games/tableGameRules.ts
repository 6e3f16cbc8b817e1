import { otherPerson } from '@/domain/pair/persons';
import type { DeviceMode, TableGame, TableGameId } from '@/domain/records/games';
import type { PairState, Person } from '@/domain/records/pairState';
import { aliasPerson } from './aliasGame';
import { gameInvitationExpired } from './gameInvitations';

/** What the screens and rules read from the games that the partners play in turn, such as whose move it is. */

export const deviceModeLabel = (mode: DeviceMode): string =>
  mode === 'one-device' ? 'На одном устройстве' : 'Каждый со своего';

/**
 * The open game that goes on when somebody starts the same one again. A match that has its result doesn't count as
 * open, although another match may follow.
 */
export function activeTableGame(
  state: Pick<PairState, 'tableGames' | 'activePerson'>,
  gameId: TableGameId,
  mode: DeviceMode,
  now?: number,
): TableGame | undefined {
  return state.tableGames.findLast(
    (game) =>
      game.gameId === gameId &&
      game.mode === mode &&
      (game.status === 'invited' || game.status === 'playing') &&
      !gameInvitationExpired(game, now) &&
      game.alias?.phase !== 'complete' &&
      !tableFinished(game) &&
      // With `detailsPending` the server has only sent a summary, as it does of games that ended long ago.
      !game.detailsPending &&
      (mode === 'two-devices' || game.owner === state.activePerson),
  );
}

/** What a person may see: nothing of a game on the partner's phone, and no cards before joining. */
export function tableGameView(game: TableGame, person: Person): TableGame | null {
  if (game.mode === 'one-device' && game.owner !== person) return null;
  if (game.gameId === 'tic-tac-toe' || game.participants.includes(person)) return game;
  const { truth: _truth, wish: _wish, ...invitation } = game;
  return invitation;
}

export function tableTurn({ alias, tic, wish, truth, owner }: TableGame): Person {
  if (alias) return aliasPerson(alias);
  if (tic) return tic.turn === 'X' ? 'me' : 'partner';
  return wish?.turn ?? truth?.turn ?? owner;
}

/** On one phone the owner's device makes the moves of both. */
export function canPlayTable(game: TableGame, person: Person): boolean {
  if (game.status !== 'playing') return false;
  if (game.mode === 'one-device') return game.owner === person;
  return game.participants.includes(person) && tableTurn(game) === person;
}

/** The match has a result. The game goes on with the next match until somebody ends it. */
export function tableFinished({ gameId, tic }: Pick<TableGame, 'gameId' | 'tic'>): boolean {
  return gameId === 'tic-tac-toe' && Boolean(tic?.result);
}

/**
 * What every move has to say about the game that the player saw. The first of two quick taps raises the `revision` of
 * the game. So the second one, which still names the old `revision`, does nothing.
 */
export const moveReference = ({ id, round, revision }: TableGame) => ({ id, round, revision });

/** The key of the answer that is being typed for the open card. */
export const tableDraftKey = ({ id, round }: TableGame): string => `table-game:${id}:${round}`;

/** Games from earlier versions have no `rematchBy`. */
export const askedForRematch = ({ rematchBy = [] }: TableGame, person: Person): boolean =>
  rematchBy.includes(person);

/** In a game on two phones, the person for whom the partner is waiting: to move, or to agree to another match. */
export function awaitedPlayer(game: TableGame): Person | undefined {
  if (game.mode === 'one-device' || game.status !== 'playing') return undefined;
  if (!tableFinished(game)) return tableTurn(game);
  const [asking] = game.rematchBy ?? [];
  return asking && otherPerson(asking);
}
