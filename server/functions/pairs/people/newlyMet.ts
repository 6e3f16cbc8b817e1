import type { Person } from '@/domain/base/common';
import type { Membership } from '@/server/functions/accounts';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { Refusal } from '@/server/functions/refusal';
import type { Database, Statement } from '@/server/functions/services';
import { isForPartner, makesPast } from '@/store/actionMeanings';
import type { StoreAction } from '@/store/actions';
import { LONGEST_DELAY } from './lateWords';
import { isCommonPast } from './pasts';
import { addressing } from './words';

/**
 * Two who have just met are in one pair, but that isn't their common past yet: an invitation can reach the wrong
 * person. It becomes one when each of them has said or done something there. Until then, whatever one of them does is
 * done in their own dialogue as well (`ownDialogue.ts`). If they part, each goes on there as if they had never met.
 *
 * Until then, the row of their state in `pair_states` also tells how far they have come:
 *
 * - `met_at` (`metAt`): when they met.
 * - `lived_by` (`doneBy`): which of them has done something, or `'nobody'`.
 * - `had_visitor` (`isClosed`): whether something was said to the other one.
 */

/**
 * Notes that two have just met in this pair.
 *
 * @param speaker the one of them who had said something to the other before, which the other one can read now
 */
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

/**
 * The statements to run together with an action in a pair that isn't a common past. They note for whom the action was,
 * and whether the pair becomes a common past by it.
 *
 * @param arrived when the server got the action
 */
export function noting({ membership, stored }: PairTurn, action: StoreAction, arrived: number): Statement[] {
  const { doneBy, slot, partner, pairId, stateId } = membership;
  if (isCommonPast(membership)) return [];
  // `had_visitor` closes this dialogue to others: what is said to a partner here isn't for whoever comes next.
  const closing: Statement = ['UPDATE pair_states SET had_visitor = true WHERE id = $1', [stateId]];
  const closingIfSaid = isForPartner(action) ? [closing] : [];
  if (!partner) {
    // In their own dialogue, they may talk to one who has gone from there without an answer. Their phone names that one
    // in `to`. Without it they have said this to themselves, maybe before the two met, and it only arrives now.
    const { to } = action;
    return to ? [...closingIfSaid, addressing(stored, to)] : [];
  }
  if (isFromBefore(membership, action, arrived)) return [];
  if (doneBy === slot || !isDeed(action)) return closingIfSaid;
  // The other one has done something before, and now this one has.
  if (doneBy !== 'nobody') return becomingPast(pairId, stateId);
  return [...closingIfSaid, ['UPDATE pair_states SET lived_by = $2 WHERE id = $1', [stateId, slot]]];
}

/**
 * From now on the pair is the common past of the two, and the copy that the host had of their own dialogue is deleted.
 * The members count as changed: whoever has just read that leaving would cost them nothing is asked again.
 */
export const becomingPast = (pairId: string, stateId: string): Statement[] => [
  ['UPDATE pair_states SET lived_by = NULL, met_at = NULL WHERE id = $1', [stateId]],
  ['UPDATE pairs SET members_revision = members_revision + 1 WHERE id = $1', [pairId]],
  ['DELETE FROM pair_states WHERE pair_id = $1 AND id <> $2', [pairId, stateId]],
];

/**
 * Whether an action counts towards a common past: the pair becomes one when both have done such an action. Saving a
 * birthday doesn't count, since the set-up does that by itself.
 */
const isDeed = (action: StoreAction) =>
  makesPast(action) && !(action.type === 'EVENT_SAVE' && action.event.profileKey);

/**
 * Whether somebody did this before the two met, on a phone without a connection. Then it doesn't count towards their
 * common past, though it only arrives now. An action that names the other one in `to` was done later, and so was one
 * that arrives more than a week after they met. If an action claims to be from more than a week before they met, the
 * clock of its phone is wrong.
 */
export function isFromBefore(
  { metAt, companion }: Membership,
  { to, now = Number.POSITIVE_INFINITY }: StoreAction,
  arrived: number,
): boolean {
  if (metAt === null || to === companion || arrived > metAt + LONGEST_DELAY) return false;
  return now < metAt && now >= metAt - LONGEST_DELAY;
}

/**
 * Refuses what was said to one person and arrives when its author is with another. An own dialogue takes it: there it
 * waits for the one to whom it was said. Only a secret date is refused there, too, since it would be for whoever comes
 * next.
 */
export function refuseForOthers(membership: Membership, action: StoreAction): void {
  const { partner, companion } = membership;
  const { to = companion } = action;
  if (!isForPartner(action) || to === companion) return;
  const isInOwnDialogue = !partner && !isCommonPast(membership);
  if (!isInOwnDialogue || action.type === 'DATE_SURPRISE_CREATE') throw new Refusal('STALE_ACTION');
}
