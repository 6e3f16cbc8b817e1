import type { PairState } from '@/domain/records/pairState';
import { deliverDateSurprise } from '@/store/dates/dateSurprises';

/** What happens in a pair's state by itself, when its time has come: invitations to secret dates. */

type Surprises = Partial<Pick<PairState, 'dateSurprises'>>;

const waiting = ({ dateSurprises = [] }: Surprises) =>
  dateSurprises.filter(({ notifiedAt }) => notifiedAt === undefined);

export function nextDueTime(state: Surprises): number | null {
  const times = waiting(state).map(({ remindAt }) => remindAt);
  return times.length > 0 ? Math.min(...times) : null;
}

export function doDueWork(state: PairState, now: number): PairState {
  return waiting(state).reduce((next, { id }) => deliverDateSurprise(next, id, now), state);
}
