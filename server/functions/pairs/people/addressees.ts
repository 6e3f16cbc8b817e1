import type { PairState } from '@/domain/records/pairState';
import type { Membership } from '@/server/functions/accounts';
import { Refusal } from '@/server/functions/refusal';
import { goesAlong, isForPartner } from '@/store/actionMeanings';
import type { StoreAction } from '@/store/actions';
import { entryLists } from '@/store/privateEntries';

/** For whom an action was done. The person may have parted from that one, or met another one, before it arrives. */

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
  // Photos come with a moment, or with a message.
  const lists = entryLists.filter((list) => list !== 'memories');
  for (const list of [...lists, 'savedMoments'] as const) {
    if (before[list] === after[list]) continue;
    const [known, there] = list === 'savedMoments' ? [own(before), own(after)] : [before[list], after[list]];
    const ids = new Set(known.map(({ id }) => id));
    if (there.some(({ id }) => !ids.has(id))) throw new Refusal('STALE_ACTION');
  }
}
