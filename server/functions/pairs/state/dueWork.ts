import type { PairState } from '@/domain/records/pairState';
import { LAST_TIME } from '@/server/functions/incoming/shapes';
import { awaitsDelivery, deliverDateSurprise } from '@/store/dates/dateSurprises';
import { withActiveDay } from '@/store/rewards/activitySeries';

/** What happens in a pair's state by itself, when its time has come: invitations to secret dates. */

type Surprises = Partial<Pick<PairState, 'dateSurprises'>>;

const waiting = ({ dateSurprises = [] }: Surprises) => dateSurprises.filter(awaitsDelivery);

export function nextDueTime(state: Surprises): number | null {
  const times = waiting(state).map(({ remindAt }) => remindAt);
  if (times.length === 0) return null;
  // A date may have any number as its time, also one that is too large for the column `due_at`.
  const next = Math.min(...times.filter(Number.isFinite), LAST_TIME);
  return Math.ceil(Math.max(next, 0));
}

/**
 * How many invitations of one pair are delivered at a time. Otherwise a pair with a thousand of them would hold up all
 * others.
 */
const AT_ONCE = 10;

/**
 * Delivers the oldest invitations that are due, however late it is. `nextDueTime` tells whether some are left.
 */
export function doDueWork(state: PairState, now: number): PairState {
  return waiting(state)
    .filter(({ remindAt }) => remindAt <= now)
    .sort((one, other) => one.remindAt - other.remindAt)
    .slice(0, AT_ONCE)
    .reduce((later, { id }) => withActiveDay(deliverDateSurprise(later, id, now), now), state);
}
