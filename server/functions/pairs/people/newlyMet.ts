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
 * An invitation can reach the wrong person. So two who have just met can still part as if they had never met: most of
 * what one of them does in their pair is also done in a dialogue that this person has alone (`ownDialogue.ts`). This
 * ends once both have said or done something in the pair. Then it is their common past, to which only they can return.
 *
 * Until then, the row of their state in `pair_states` also tells how far they have come:
 *
 * - `met_at` (`metAt`): when they met.
 * - `lived_by` (`doneBy`): which of them has done something, or `'nobody'`.
 * - `had_visitor` (`isClosed`): whether one of them has said something to the other, which no later partner may read.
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
 * The statements to run together with an action, as long as the pair isn't a common past (one in which two people have
 * both said or done something). They note for whom the action was, and whether the pair becomes a common past by it.
 *
 * @param arrived when the server got the action
 */
export function noting({ membership, stored }: PairTurn, action: StoreAction, arrived: number): Statement[] {
  const { doneBy, slot, partner, pairId, stateId } = membership;
  if (isCommonPast(membership)) return [];
  // `had_visitor` closes this dialogue to others: what is said to a partner here isn't for the next one.
  const closing: Statement = ['UPDATE pair_states SET had_visitor = true WHERE id = $1', [stateId]];
  const closingIfSaid = isForPartner(action) ? [closing] : [];
  if (!partner) {
    // The author is alone. If `to` names a former partner, this was said to that one, and waits here until the two meet
    // again. Without `to`, the author has said it to themselves.
    const { to } = action;
    return to ? [...closingIfSaid, addressing(stored, to)] : [];
  }
  if (isFromBefore(membership, action, arrived)) return [];
  if (doneBy === slot || !isDeed(action)) return closingIfSaid;
  // The partner has done something in this pair before, and now the author of the action has, too.
  if (doneBy !== 'nobody') return becomingPast(pairId, stateId);
  return [...closingIfSaid, ['UPDATE pair_states SET lived_by = $2 WHERE id = $1', [stateId, slot]]];
}

/**
 * From now on the pair is the common past of the two, and nobody else can join it. If the host has a second state
 * there, to go on alone if the two part (`copyOwnDialogue`), it is deleted. `members_revision` rises, so that a member
 * who was just told what leaving would cost is asked again.
 */
export const becomingPast = (pairId: string, stateId: string): Statement[] => [
  ['UPDATE pair_states SET lived_by = NULL, met_at = NULL WHERE id = $1', [stateId]],
  ['UPDATE pairs SET members_revision = members_revision + 1 WHERE id = $1', [pairId]],
  ['DELETE FROM pair_states WHERE pair_id = $1 AND id <> $2', [pairId, stateId]],
];

/**
 * Two who have just met can part as if they had never met, until both have done something in their pair. This tells
 * whether an action counts as that. Calendar entries with a `profileKey` don't, since the set-up saves the person's
 * birthday by itself.
 */
const isDeed = (action: StoreAction) =>
  makesPast(action) && !(action.type === 'EVENT_SAVE' && action.event.profileKey);

/**
 * Whether somebody did this before the two met, on a phone without a connection. Then it doesn't count as done in their
 * pair, though it only arrives now. An action that names the partner in `to` was done later. The phone's clock may be
 * wrong. So the time of an action (`now`) is only believed if it is at most a week before the meeting, and the action
 * arrives at most a week after it.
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
 * Refuses what was said to one person (`to`) and arrives when its author is with another. It stays on the author's phone,
 * marked as refused. If the author is alone in their own dialogue, nothing is refused: it waits there for the one to whom
 * it was said.
 */
export function refuseForOthers(membership: Membership, action: StoreAction): void {
  const { companion } = membership;
  const { to = companion } = action;
  if (isForPartner(action) && to !== companion && !isInOwnDialogue(membership))
    throw new Refusal('STALE_ACTION');
}

const isInOwnDialogue = (membership: Membership) => !membership.partner && !isCommonPast(membership);

/**
 * Whether a secret date arrives when its author has parted from the partner for whom it was planned (`to`), and is
 * alone. Then it isn't stored: it would go along to the next partner, who mustn't be invited to it.
 */
export const isWithoutGuest = (membership: Membership, { type, to }: StoreAction): boolean =>
  type === 'DATE_SURPRISE_CREATE' && to !== undefined && isInOwnDialogue(membership);
