import { otherPerson } from '@/domain/pair/persons';
import type { Membership, Stage } from '@/server/functions/accounts';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import type { Statement } from '@/server/functions/services';
import { makesPast } from '@/store/actionMeanings';
import type { StoreAction } from '@/store/actions';
import { isHosts, settingStage } from './places';
import { raisingMembers } from './slots';

/** What the two in a pair do, and when the pair becomes their common past by it. */

const DAY = 86_400_000;

/**
 * The statements by which the pair notes what an action makes of it.
 *
 * @param revision the one that the action gives the pair
 */
export function noting(turn: PairTurn, action: StoreAction, revision: number, now: number): Statement[] {
  const { stateId, slot } = turn.membership;
  // What was done without a connection may arrive a day later.
  if (isDeed(turn.membership, action)) return notingDeed(turn.membership, Math.min(now, action.now ?? now));
  // Up to now all messages are the host's, whoever deletes one of them, and whichever phone has loaded the preview of a
  // link there.
  const isHostsOwn =
    action.type === 'MESSAGE_LINK_PREVIEW' || tidiesUp(action) || (slot === 'me' && makesPast(action));
  return isHostsOwn && isAsBeforeMeeting(turn)
    ? [['UPDATE pair_states SET hosts_until = $2 WHERE id = $1', [stateId, revision]]]
    : [];
}

/** Whether the dialogue has nothing but the host's own words, so that the two may part as if they had never met. */
export const isAsBeforeMeeting = ({ membership, stored }: Pick<PairTurn, 'membership' | 'stored'>) =>
  membership.stage === 'met' && stored.dialogue.revision <= Number(membership.hostsUntil);

/**
 * The statements by which the pair notes that somebody has said or done something there. It stays the host's until both
 * have, or the guest has more than a day after the last meeting: an invitation can reach the wrong person.
 *
 * @param at when they have done it
 */
export function notingDeed(membership: Membership, at: number): Statement[] {
  const { stage, slot, partner, lastMet } = membership;
  if (!partner || !isHosts(membership)) return [];
  const hasStayed = slot === 'partner' && at > Number(lastMet) + DAY;
  const next = stage === otherPerson(slot) || hasStayed ? 'common' : slot;
  return next === stage ? [] : becoming(membership, next);
}

export const becoming = ({ stateId, pairId }: Membership, stage: Stage): Statement[] => [
  settingStage(stateId, stage),
  raisingMembers(pairId),
];

/** Whether somebody has said or done something for the other one with this action. */
function isDeed({ slot, companion }: Membership, action: StoreAction): boolean {
  // The set-up notes the person's birthday by itself.
  if (action.type === 'EVENT_SAVE' && action.event.profileKey === `birthday:${slot}`) return false;
  return makesPast(action) && !tidiesUp(action) && action.to === companion;
}

/** Whoever only deletes messages or photos has said nothing. */
const tidiesUp = ({ type }: StoreAction) => type === 'MESSAGE_DELETE' || type === 'MEMORY_DELETE';
