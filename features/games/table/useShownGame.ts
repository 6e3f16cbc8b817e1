import type { Person } from '@/domain/base/common';
import type { TableGame } from '@/domain/records/games';
import { useAutomaticAction } from '@/host/state/useAutomaticAction';
import { timedGameInvitation } from '@/store/games/gameInvitations';
import { agreedWager } from '@/store/games/gameWagers';
import { awaitedPlayer, tableGameView } from '@/store/games/tableGameRules';
import { useApp } from '@/store/storeContext';
import { usePartnerUpdates } from '@/ui/activity/activityWatches';
import { useInvitationExpired } from './useInvitationExpired';

/**
 * A stored game as this person may see it, or null. Whoever opens the partner's timed invitation joins the game at
 * once, unless its wager differs from `ownWager`.
 *
 * @param ownWager the wager that the person knows already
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
  // At the result, either may be about to ask for another match.
  return game.status === 'playing' && awaitedPlayer(game) !== person;
}
