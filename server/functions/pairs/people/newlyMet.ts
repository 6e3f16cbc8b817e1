import type { Person } from '@/domain/base/common';
import type { Membership } from '@/server/functions/accounts';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { Refusal } from '@/server/functions/refusal';
import type { Database, Statement } from '@/server/functions/services';
import { isForPartner, makesPast } from '@/store/actionMeanings';
import type { StoreAction } from '@/store/actions';
import { isCommonPast } from './pasts';
import { addressing } from './words';

/**
 * Two who have just met. A code can reach the wrong person, so their pair is nobody's common past until each of them has
 * said or done something in it.
 *
 * Until then whatever they do is done in each one's own dialogue as well, as if they were alone there:
 * see `ownDialogue.ts`. When they part, each goes on with that.
 */

/** Clocks that are wrong by more than this tell nothing. */
const LONGEST_TUNNEL = 7 * 24 * 60 * 60_000;

/**
 * Whoever has invited somebody may have written a note in a tunnel. It arrives when the other one is there, and was made before:
 * so nothing was done between the two. A phone that knows of the other one says so. Nobody is in a tunnel for weeks, so what
 * arrives later counts, whatever it says.
 */
export function isFromBefore(
  { metAt, companion }: Membership,
  { to, now = Number.POSITIVE_INFINITY }: StoreAction,
  arrived: number,
) {
  if (metAt === null || to === companion || arrived > metAt + LONGEST_TUNNEL) return false;
  return now < metAt && now >= metAt - LONGEST_TUNNEL;
}

/** The set-up writes the birthday into the calendar. */
const isDeed = (action: StoreAction) =>
  makesPast(action) && !(action.type === 'EVENT_SAVE' && action.event.profileKey);

/**
 * What was said to one isn't for another. At home it waits for the one for whom it was, whoever was there since. Only a secret
 * date would wait for whoever comes.
 */
export function refuseForOthers(membership: Membership, action: StoreAction): void {
  const { to = membership.companion } = action;
  if (!isForPartner(action) || to === membership.companion) return;
  const isHome = !membership.partner && !isCommonPast(membership);
  if (!isHome || action.type === 'DATE_SURPRISE_CREATE') throw new Refusal('STALE_ACTION');
}

/** What is noted, together with an action that changes the pair's state, as long as the two have no common past. */
export function noting({ membership, stored }: PairTurn, action: StoreAction, arrived: number): Statement[] {
  const { doneBy, slot, partner, companion, pairId, stateId } = membership;
  if (isCommonPast(membership)) return [];
  // Whoever comes next meets them elsewhere.
  const closing: Statement = ['UPDATE pair_states SET had_visitor = true WHERE id = $1', [stateId]];
  const said = isForPartner(action) ? [closing] : [];
  if (!partner) {
    const to = action.to ?? companion;
    return to ? [...said, addressing(stored, to)] : [];
  }
  if (isFromBefore(membership, action, arrived)) return [];
  if (doneBy === slot || !isDeed(action)) return said;
  if (doneBy !== 'nobody') return becomingPast(pairId, stateId);
  return [...said, ['UPDATE pair_states SET lived_by = $2 WHERE id = $1', [stateId, slot]]];
}

/**
 * From now on the two have a common past. Whoever has read just before that leaving would cost them nothing is asked again, as
 * after a change of the members.
 */
export const becomingPast = (pairId: string, stateId: string): Statement[] => [
  ['UPDATE pair_states SET lived_by = NULL, met_at = NULL WHERE id = $1', [stateId]],
  ['UPDATE pairs SET members_revision = members_revision + 1 WHERE id = $1', [pairId]],
  ['DELETE FROM pair_states WHERE pair_id = $1 AND id <> $2', [pairId, stateId]],
];

/** @param speaker one of them has said something when they met before */
export async function noteMeeting(
  database: Database,
  pairId: string,
  at: number,
  speaker?: Person,
): Promise<void> {
  await database.query(
    `UPDATE pair_states SET lived_by = $3, had_visitor = $4, met_at = $2 FROM pairs
     WHERE pairs.id = $1 AND pair_states.id = state_id`,
    [pairId, at, speaker ?? 'nobody', speaker !== undefined],
  );
}
