import type { Person } from '@/domain/records/pairState';
import { withOccasion } from '@/domain/space/readableMoments';
import {
  newSharedState,
  type SharedState,
  sharedOf,
  stateFor,
} from '@/server/functions/pairs/state/sharedState';
import { reducer } from '@/store/reducer';
import { drawFrom } from '@/store/testing/chances';
import { actionKinds, possibleAction } from '@/store/testing/possibleActions';
import { moved, signed } from './belongings';

/** Two dialogues with months of whatever two people can do, and one of them goes from the one to the other and back. */

const perspective = (slot: Person) => ({ slot, profiles: {}, aiSelections: false });

function livedBy(seed: string, people: readonly Person[]): SharedState {
  const draw = drawFrom(seed);
  let state = newSharedState(0);
  for (let count = 0; count < 400; count += 1) {
    const current = stateFor(state, perspective(draw.one(people) as Person));
    const type = draw.one(draw.one(actionKinds) ?? []);
    const now = Date.UTC(2026, 2, 1) + count * 3_600_000;
    const action =
      type && !/^(?:PERSON|RESET|HYDRATE)$/.test(type) && possibleAction(type, { state: current, draw, now });
    if (action) state = sharedOf(state, reducer(current, action));
  }
  return state;
}

const lists = [
  'notes',
  'wishes',
  'wishBoard',
  'memories',
  'savedMoments',
  'sharedEvents',
  'customGames',
  'dateSurprises',
] as const;

/** Without the order of the records, which tells nothing, and without what tells of the messages with the photos. */
const sorted = (state: SharedState) =>
  JSON.parse(JSON.stringify(state), (key, value) =>
    key === 'sourceMessageId' || key === 'momentExclusions'
      ? undefined
      : Array.isArray(value)
        ? [...value].sort((a, b) => (JSON.stringify(a) < JSON.stringify(b) ? -1 : 1))
        : value,
  );

test.each(['a', 'b', 'c', 'd'])(
  'each thing is in exactly one pair, and there and back changes nothing: %s',
  (seed) => {
    const begun = signed(livedBy(`${seed} guest`, ['me']), 'me');
    // On the way, a moment learns which activity it is about, and keeps that.
    const own = { ...begun, savedMoments: begun.savedMoments.map((each) => withOccasion(begun, each)) };
    const theirs = signed(livedBy(`${seed} host`, ['me']), 'me');
    // Two phones never make the same id, but these do.
    const hosts = { ...theirs, memories: theirs.memories.filter(({ id }) => id !== 'm') };
    expect(lists.flatMap((list): unknown[] => own[list]).length).toBeGreaterThan(lists.length);
    const alone = { from: 'me', to: 'partner', isOfTwo: false } as const;
    const back = { from: 'partner', to: 'me', isOfTwo: true } as const;
    const others = { onlyPrivate: false, hasMinor: false };
    const [left, there] = moved(own, hosts, { ...alone, ...others });
    for (const list of lists) {
      expect([list, left[list].length + there[list].length]).toEqual([
        list,
        own[list].length + hosts[list].length,
      ]);
    }
    const [stays, comes] = moved(there, left, { ...back, ...others });
    expect(sorted(comes)).toEqual(sorted(own));
    expect(sorted(stays)).toEqual(sorted(hosts));
  },
);
