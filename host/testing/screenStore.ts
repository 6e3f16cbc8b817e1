import { createWatchedState } from '@/domain/base/watchedState';
import type { PairState } from '@/domain/records/pairState';
import { createDeviceOverlay } from '@/host/device/deviceOverlay';
import { applyDeviceAction, createDeviceValues } from '@/host/device/deviceValues';
import { outgoingActionTime } from '@/host/state/foregroundActions';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import type { StoreAction } from '@/store/actions';
import { reducer } from '@/store/reducer';

/** A pair's store without a server: the real reducer, and whatever is done is confirmed at once. */
export function createScreenStore(start: PairState, stored: Record<string, string>) {
  const person = start.activePerson;
  const deviceValues = createDeviceValues(memoryStorage(), 'user', 'pair', person);
  for (const [name, value] of Object.entries(stored)) deviceValues.set(name, value);
  const overlaid = createDeviceOverlay(deviceValues, person);
  const view = createWatchedState({ state: overlaid(start), confirmedState: start });
  const actions: StoreAction[] = [];

  const confirm = (next: PairState) => view.change({ state: overlaid(next), confirmedState: next });
  for (const name of ['board-view', 'recent']) {
    deviceValues.subscribe(name, () => confirm(view.get().confirmedState));
  }

  return {
    view,
    actions,
    deviceValues,
    confirm,
    dispatch(action: StoreAction): void {
      actions.push(action);
      const { state, confirmedState } = view.get();
      if (applyDeviceAction(deviceValues, state, action)) return;
      confirm(reducer(confirmedState, outgoingActionTime(action)));
    },
    dispatchAsPartner(action: StoreAction): void {
      const activePerson = person === 'me' ? 'partner' : 'me';
      const next = reducer({ ...view.get().confirmedState, activePerson }, outgoingActionTime(action));
      confirm({ ...next, activePerson: person });
    },
  };
}
