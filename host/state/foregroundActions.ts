import { serverNow } from '@/domain/base/clocks';
import { utcOffset } from '@/domain/base/localTime';
import type { PairState } from '@/domain/records/pairState';
import type { StoreAction } from '@/store/actions';
import { pairActivityEventTime } from '@/store/rewards/activitySeries';
import { reducer } from '@/store/rootReducer';

/**
 * What the application does by itself while somebody looks at it.
 *
 * @param state as this device shows it, so that what waits in the outbox is not done again
 */
export function foregroundActions(
  state: PairState,
  now: number,
  pairConnected = false,
  utcOffsetMinutes = utcOffset(now),
): StoreAction[] {
  const actions: StoreAction[] = [];
  let reached = state;
  const visit: StoreAction = { type: 'RUBY_VISIT', utcOffsetMinutes, now };
  // A visit changes something when it is this person's first of the day, or their first from another time zone.
  if (pairConnected) reached = reducer(state, visit);
  if (reached !== state) actions.push(visit);
  const tick: StoreAction = { type: 'CALENDAR_TICK', now };
  if (reducer(reached, tick) !== reached) actions.push(tick);
  return actions;
}

/**
 * The action with the time at which it was done. A time that is missing, or in the future since a clock is wrong,
 * becomes `time`.
 */
export function outgoingActionTime(action: StoreAction, time: number = serverNow()): StoreAction {
  const now = pairActivityEventTime(action.now, time);
  return now === action.now ? action : { ...action, now };
}
