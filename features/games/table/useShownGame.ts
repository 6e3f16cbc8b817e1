import type { Person } from '@/domain/base/common';
import type { TableGame } from '@/domain/records/games';
import { useAutomaticAction } from '@/host/state/useAutomaticAction';
import { timedGameInvitation } from '@/store/games/gameInvitations';
import { agreedWager } from '@/store/games/gameWagers';
import { askedForRematch, tableGameView, tableTurn } from '@/store/games/tableGameRules';
import { useApp } from '@/store/storeContext';
import { usePartnerUpdates } from '@/ui/activity/activityWatches';
import { useInvitationExpired } from './useInvitationExpired';

/**
 * A stored game as this phone may show it, if it may. Who opens the partner's timed invitation has joined, unless it is for a
 * wish that they haven't seen.
 *
 * @param ownWager what the person wanted to play for
 */
export function useShownGame(
  record: TableGame | undefined,
  active: boolean,
  ownWager: string | undefined,
): TableGame | null {
  const { state } = useApp();
  const person = state.activePerson;
  const view = record && !record.detailsPending ? tableGameView(record, person) : null;
  usePartnerUpdates(active && view !== null && waitsForPartner(view, person));

  const expired = useInvitationExpired(view);
  const invited = view?.status === 'invited' && timedGameInvitation(view) && view.owner !== person;
  const joins = invited && view.wager === agreedWager(ownWager) && !expired;
  useAutomaticAction(active && joins ? { type: 'TABLE_GAME_JOIN', id: view.id, accept: true } : undefined);

  return joins ? { ...view, status: 'playing', participants: ['me', 'partner'] } : view;
}

function waitsForPartner(game: TableGame, person: Person): boolean {
  if (game.mode !== 'two-devices') return false;
  if (game.status === 'invited') return game.owner === person;
  if (game.status !== 'playing') return false;
  return askedForRematch(game, person) || tableTurn(game) !== person;
}
