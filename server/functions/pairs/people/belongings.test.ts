import { otherPerson } from '@/domain/pair/persons';
import type { PairState, Person } from '@/domain/records/pairState';
import { newSharedState, type SharedState, sharedOf, stateFor } from '@/server/functions/pairs/state/sharedState';
import { inOtherSlots } from '@/store/otherSlots';
import { reducer } from '@/store/reducer';
import { drawFrom } from '@/store/testing/chances';
import { actionKinds, possibleAction } from '@/store/testing/possibleActions';
import { moved } from './belongings';

/** Two dialogues with months of whatever two people can do, and one of them goes from the one to the other and back. */

const perspective = (slot: Person) => ({ slot, profiles: {}, aiSelections: false });

function livedBy(seed: string, people: readonly Person[]): SharedState {
  const draw = drawFrom(seed);
  let state = newSharedState(0);
  for (let count = 0; count < 400; count += 1) {
    const current = stateFor(state, perspective(draw.one(people) as Person));
    const type = draw.one(draw.one(actionKinds) ?? []);
    const now = Date.UTC(2026, 2, 1) + count * 3_600_000;
    const action = type && !/^(?:PERSON|RESET|HYDRATE)$/.test(type) && possibleAction(type, { state: current, draw, now });
    if (action) state = sharedOf(state, reducer(current, action));
  }
  return state;
}
