/*
 * Tests how the profiles of several collections are merged into one, and how a profile of unknown
 * shape is checked. Both parts start from the valid profile `calm` and change single fields, so a
 * failure points to the field that was changed.
 */
import { inheritSelectionProfile, selectionProfileErrors } from './selectionProfile';
import type { SelectionProfile } from './types';

const calm: SelectionProfile = {
  energy: 1,
  gentle: true,
  adventure: false,
  sexual: false,
  home: true,
  preparation: false,
};

describe('inheritSelectionProfile', () => {
  test('the most demanding collection decides, and the own fields have the last word', () => {
    const wild: SelectionProfile = { ...calm, energy: 3, gentle: false, adventure: true };
    expect(inheritSelectionProfile([calm, wild])).toEqual(wild);
    // Fields of its own win even when they ask for less: energy 2 replaces the merged 3.
    expect(inheritSelectionProfile([calm, wild], { energy: 2, gentle: true })).toEqual({
      ...calm,
      energy: 2,
      adventure: true,
    });
    expect(() => inheritSelectionProfile([])).toThrow('A selection profile needs a collection');
  });

  test('keeps only the needs that all collections name', () => {
    // An undefined list stands for a collection that names no needs at all.
    const intents = (...lists: SelectionProfile['intents'][]) =>
      inheritSelectionProfile(lists.map((list) => (list ? { ...calm, intents: list } : calm))).intents;
    expect(intents(['humor', 'distraction'], ['distraction', 'novelty'])).toEqual(['distraction']);
    // Repeated needs are dropped and the rest sorted.
    expect(intents(['words', 'presence', 'words'])).toEqual(['presence', 'words']);
    // One collection without needs leaves the result without the field, not with an empty list.
    expect(intents(['humor'], undefined)).toBeUndefined();
  });
});

test('selectionProfileErrors names every fault of a profile from outside', () => {
  const missing = ['gentle', 'adventure', 'sexual', 'home', 'preparation'].map(
    (flag) => `${flag}: true или false`,
  );
  expect(selectionProfileErrors({ energy: 2 })).toEqual(missing);
  expect(selectionProfileErrors({ energy: 2 }, true)).toEqual([]);
  expect(selectionProfileErrors([])).toEqual(['нужен объект selectionProfile']);
  // The order matters: energy, then unknown fields, then intents.
  expect(selectionProfileErrors({ ...calm, energy: 4, mood: 1, intents: ['rest', 'rest'] })).toEqual([
    'energy: 1, 2 или 3',
    'неизвестный параметр mood',
    'intents: известные уникальные смысловые метки',
  ]);
});
