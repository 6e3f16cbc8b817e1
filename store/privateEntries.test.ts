import { entryRecords, isPrivate, savedAsPrivate, savedEntry } from './privateEntries';
import { reducer } from './reducer';
import { syncResources } from './resources';
import { drawFrom } from './testing/chances';
import { pairState } from './testing/pairState';
import { actionKinds, possibleAction } from './testing/possibleActions';

test('an entry that was saved as private is known by the record that its action names', () => {
  const state = pairState();
  const chances = { state, draw: drawFrom('entries'), now: Date.UTC(2026, 2, 1) };
  const saves = actionKinds.flat().flatMap((type) => {
    const action = possibleAction(type, chances);
    return action && savedEntry(action) ? action : [];
  });
  expect(saves.map(({ type }) => type)).toContain('NOTE_SAVE');
  for (const action of saves) {
    const [record] = entryRecords(reducer(state, savedAsPrivate(action)), isPrivate);
    expect([...syncResources(action)]).toContain(record);
  }
});
