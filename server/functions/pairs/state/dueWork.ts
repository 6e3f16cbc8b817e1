import type { PairState } from '@/domain/records/pairState';
import { LAST_TIME } from '@/server/functions/incoming/shapes';
import { deliverDateSurprise } from '@/store/dates/dateSurprises';

/** What happens in a pair's state by itself, when its time has come: invitations to secret dates. */

type Surprises = Partial<Pick<PairState, 'dateSurprises'>>;

const waiting = ({ dateSurprises = [] }: Surprises) =>
  dateSurprises.filter(({ notifiedAt }) => notifiedAt === undefined);

export function nextDueTime(state: Surprises): number | null {
  const times = waiting(state).map(({ remindAt }) => remindAt);
  if (times.length === 0) return null;
  // Whatever the state says, this has to fit its column.
  const next = Math.min(...times.filter(Number.isFinite), LAST_TIME);
  return Math.ceil(Math.max(next, 0));
}

/** So much of one pair at a time, or the others would have to wait for who has a thousand of them. */
const AT_ONCE = 10;

/**
 * Does the oldest of what is due, for two who are both there. `nextDueTime` tells whether some of it is left. An invitation
 * was promised to whoever has prepared it, so it comes however late.
 */
export function doDueWork(state: PairState, now: number): PairState {
  return waiting(state)
    .filter(({ remindAt }) => remindAt <= now)
    .sort((one, other) => one.remindAt - other.remindAt)
    .slice(0, AT_ONCE)
    .reduce((later, { id }) => deliverDateSurprise(later, id, now), state);
}
