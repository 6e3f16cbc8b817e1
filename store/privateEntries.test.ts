/*
 * Builds private saves out of generated actions, runs them through the real reducer and checks two
 * sides of privacy: the record of a saved entry is among those that its action touches, and
 * generated actions of the partner leave private entries as they were. Both tests share `saves`,
 * which is built once when the module loads.
 */
import type { PairState } from '@/domain/records/pairState';
import { entryRecords, isPrivate, privateLists, savedAsPrivate, savedEntry } from './privateEntries';
import { reducer } from './reducer';
import { syncResources } from './resources';
import { drawFrom } from './testing/chances';
import { pairState } from './testing/pairState';
import { actionKinds, possibleAction } from './testing/possibleActions';

const now = Date.UTC(2026, 2, 1);
const types = actionKinds.flat().filter((type) => !/^(?:PERSON|RESET|HYDRATE)$/.test(type));

/** One save of each kind of entry that somebody can keep to themselves. */
const saves = types.flatMap((type) => {
  const action = possibleAction(type, { state: pairState(), draw: drawFrom('entries'), now });
  return action && savedEntry(action) ? savedAsPrivate(action) : [];
});

test('an entry that was saved as private is known by the record that its action names', () => {
  expect(saves.map(({ type }) => type)).toContain('NOTE_SAVE');
  for (const action of saves) {
    const [record] = entryRecords(reducer(pairState(), action), isPrivate);
    expect([...syncResources(action)]).toContain(record);
  }
});

test('nobody changes or deletes a private entry of the partner, whatever they send with its id', () => {
  const ofHers = (state: PairState) =>
    privateLists.flatMap((list) => state[list].filter((entry) => isPrivate(entry) && entry.owner === 'me'));
  const hers = saves.reduce(reducer, pairState());
  // If the reducer dropped some saves, there would be less to protect, and the search below could
  // pass without testing them.
  expect(ofHers(hers)).toHaveLength(saves.length);
  const his: PairState = { ...hers, activePerson: 'partner' };
  const harmful = types.filter((type) => {
    const draw = drawFrom(type);
    return Array.from({ length: 100 }).some(() => {
      const action = possibleAction(type, { state: his, draw, now });
      const left = action && ofHers(reducer(his, action));
      // `includes` compares by identity, so an entry replaced by an equal copy counts as harmed,
      // just like a changed or deleted one.
      return left && ofHers(hers).some((entry) => !left.includes(entry));
    });
  });
  expect(harmful).toEqual([]);
});
