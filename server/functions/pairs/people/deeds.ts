import { otherPerson } from '@/domain/pair/persons';
import type { Membership, Stage } from '@/server/functions/accounts';
import { Refusal } from '@/server/functions/refusal';
import type { Statement } from '@/server/functions/services';
import { isForPartner, makesPast } from '@/store/actionMeanings';
import type { StoreAction } from '@/store/actions';
import { isHosts, settingStage } from './pasts';

/** What the two in a pair do, and when the pair becomes their common past by it. */

const DAY = 86_400_000;

/** The statements to run together with an action. They note what the pair has become by it. */
export const noting = (membership: Membership, action: StoreAction, now: number): Statement[] =>
  isDeed(membership, action) ? notingDeed(membership, now) : [];

/**
 * The same for anything else that somebody does in the pair. An invitation can reach the wrong person. So the pair stays
 * the host's until both have said or done something there, or until the guest has more than a day after the two have
 * last met.
 */
export function notingDeed(membership: Membership, now: number): Statement[] {
  const { stage, slot, partner, lastMet } = membership;
  if (!partner || !isHosts(membership)) return [];
  const hasStayed = slot === 'partner' && now > Number(lastMet) + DAY;
  const next = stage === otherPerson(slot) || hasStayed ? 'common' : slot;
  return next === stage ? [] : becoming(membership, next);
}

/** Whoever was just told what leaving would cost is asked again, since it may cost something else at another stage. */
export const becoming = ({ stateId, pairId }: Membership, stage: Stage): Statement[] => [
  settingStage(stateId, stage),
  ['UPDATE pairs SET members_revision = members_revision + 1 WHERE id = $1', [pairId]],
];

/** Whether somebody has said or done something with this action since the two have met. */
function isDeed({ slot, companion, lastMet }: Membership, action: StoreAction): boolean {
  // The set-up notes the person's birthday by itself.
  if (action.type === 'EVENT_SAVE' && action.event.profileKey === `birthday:${slot}`) return false;
  // What was done without a connection may arrive only now. Words are never from before if the guest has said them:
  // there was nobody else for whom they could have been.
  const isFromBefore =
    action.to !== companion &&
    Number(action.now) < Number(lastMet) &&
    !(slot === 'partner' && isForPartner(action));
  return makesPast(action) && !isFromBefore;
}

/**
 * Refuses what was said to another person than the one whose pair this is. It stays on the author's phone, marked as
 * not sent.
 */
export function refuseForOthers({ companion }: Membership, action: StoreAction): void {
  const { to = companion } = action;
  if (isForPartner(action) && to !== companion) throw new Refusal('STALE_ACTION');
}
