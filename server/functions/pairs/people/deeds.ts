import { otherPerson } from '@/domain/pair/persons';
import type { PairState } from '@/domain/records/pairState';
import type { Membership, Stage } from '@/server/functions/accounts';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { Refusal } from '@/server/functions/refusal';
import type { Statement } from '@/server/functions/services';
import { goesAlong, isForPartner, makesPast } from '@/store/actionMeanings';
import type { StoreAction } from '@/store/actions';
import { raisingMembers } from './membership';
import { isHosts, settingStage } from './places';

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
  const isHostsOwn = action.type === 'MESSAGE_LINK_PREVIEW' || (slot === 'me' && makesPast(action));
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

/**
 * The action with the partner for whom it was done (`to`). Some requests don't name anybody. What was done alone may arrive
 * only now.
 */
export function addressed({ partner, lastMet }: Membership, action: StoreAction): StoreAction {
  // The moves of a game on one phone arrive together, and later than they were made. The first one says for whom it was.
  const made = (action.type === 'LOCAL_GAME_ACTIONS' && action.actions[0]) || action;
  const { now = Number(action.now), to, alone } = made;
  const wasThere = partner && !alone && now >= Number(lastMet);
  return { ...action, now, to: to ?? (wasThere ? partner.id : undefined) };
}

/** Whether somebody has said or done something for the other one with this action. */
function isDeed({ slot, companion }: Membership, action: StoreAction): boolean {
  // The set-up notes the person's birthday by itself.
  if (action.type === 'EVENT_SAVE' && action.event.profileKey === `birthday:${slot}`) return false;
  return makesPast(action) && action.to === companion;
}

/**
 * Refuses what was said to another person than the one whose pair this is. It stays on the author's phone, marked as
 * not sent.
 */
export function refuseForOthers({ companion }: Membership, action: StoreAction): void {
  if (isForPartner(action) && action.to && action.to !== companion) throw new Refusal('STALE_ACTION');
}

/**
 * Refuses a change that somebody made beside another person, if the thing has gone with that one. The reducers would make
 * it anew here.
 */
export function refuseRevival(
  { companion }: Membership,
  action: StoreAction,
  before: PairState,
  after: PairState,
): void {
  if (!action.to || action.to === companion || goesAlong(action)) return;
  // A moment about something that is still there, such as a wish, isn't one of them.
  const own = ({ savedMoments }: PairState) => savedMoments.filter(({ source }) => source.kind === 'own');
  for (const list of ['notes', 'wishes', 'sharedEvents', 'savedMoments'] as const) {
    if (before[list] === after[list]) continue;
    const [known, there] = list === 'savedMoments' ? [own(before), own(after)] : [before[list], after[list]];
    const ids = new Set(known.map(({ id }) => id));
    if (there.some(({ id }) => !ids.has(id))) throw new Refusal('STALE_ACTION');
  }
}
