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

export function doDueWork(state: PairState, now: number): PairState {
  return waiting(state).reduce((next, { id }) => deliverDateSurprise(next, id, now), state);
}
