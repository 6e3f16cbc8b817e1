/*
 * Tests how updates are laid over the authored catalogue: installing them, applying one for a
 * single call, making cards, and choosing the update by which an action is checked. The fixtures
 * come from the real authored data, so the tests rely on its order and not on particular ids.
 * Tests that install something work on their own copy of the modules from `freshCatalogue`; the
 * others call functions that take their input as arguments and can share the `live` import.
 */
import * as updates from './catalogueUpdate';
import { authoredCatalogue } from './data';
import * as live from './liveCatalogue';
import type { CatalogueMaterial, CatalogueUpdate, MaterialOverride } from './types';

const [home, other] = authoredCatalogue.collections;
const listed = authoredCatalogue.materials.find(({ id }) => home?.materialIds[0] === id);
// Stops the whole file early and also narrows the types, so the tests below can use the three
// values without checks.
if (!home || !other || !listed) throw new Error('The catalogue is empty');

/**
 * This id isn't authored, so the merge takes the path that appends a material and needs a known
 * collection.
 */
const added = { id: 'fresh', collection_id: home.id, material: { prompt: 'Что нового?', format: 'text' } };
/**
 * Without further fields such an update overrides nothing, and its index is the built-in one
 * itself.
 */
const update = (version: number, fields: Partial<CatalogueUpdate> = {}): CatalogueUpdate => ({
  version,
  materials: [],
  ...fields,
});

/** Every test gets a module of its own, since what is installed stays for the whole process. */
function freshCatalogue(first?: CatalogueUpdate): typeof live & typeof updates {
  // This first value only satisfies the compiler, which can't see that the callback below assigns
  // the variable before it is read.
  let fresh = { ...live, ...updates };
  jest.isolateModules(() => {
    const own: typeof updates = require('./catalogueUpdate');
    // Has to run before `liveCatalogue` is required: that is how a test gets an update which
    // arrived before the catalogue was loaded.
    own.installCatalogueUpdate(first);
    // The lists are exports that get reassigned. Copying descriptors keeps getters alive, whereas
    // a spread would read each list once and the tests would go on seeing the old ones.
    fresh = Object.defineProperties(
      { ...own } as typeof fresh,
      Object.getOwnPropertyDescriptors(require('./liveCatalogue')),
    );
  });
  return fresh;
}

describe('installing updates', () => {
  test('replaces the lists, tells the listeners, and leaves the authored catalogue alone', () => {
    const catalogue = freshCatalogue();
    const before = catalogue.catalogueMaterials;
    const seen: number[] = [];
    const stop = catalogue.onCatalogueChange(() => seen.push(catalogue.catalogueMaterials.length));

    // One material is added and one hidden, so the length stays the same. The inner id "renamed"
    // must lose to the id of the override, and a collection override without tags must empty them.
    const changes = update(1, {
      materials: [
        added as MaterialOverride,
        {
          id: listed.id,
          material: { id: 'renamed', prompt: 'Иначе?' } as Partial<CatalogueMaterial>,
          hidden: true,
        },
      ],
      collections: [{ id: other.id }],
    });
    catalogue.installCatalogueUpdate(changes);

    expect(catalogue.currentCatalogueUpdate()).toBe(changes);
    expect(seen).toEqual([before.length]);
    expect(catalogue.catalogueMaterials).not.toBe(before);
    expect(catalogue.catalogueMaterials.at(-1)?.id).toBe('fresh');
    expect(catalogue.collectionMaterials(home.id).at(-1)?.id).toBe('fresh');
    expect(catalogue.catalogueMaterials.some(({ id }) => id === listed.id)).toBe(false);
    // Hiding takes a material out of the lists, but it can still be found by its id, with the new
    // wording.
    expect(catalogue.catalogueMaterial(listed.id)?.prompt).toBe('Иначе?');
    expect(catalogue.catalogueCollection(other.id)?.recommendationTags).toEqual({});
    // The merge works on copies. Without them, these changes would leak into the authored data and
    // from there into later indexes.
    expect(home.materialIds).not.toContain('fresh');
    expect(other.recommendationTags).not.toEqual({});

    stop();
    catalogue.installCatalogueUpdate(update(2));
    // An update without overrides leads back to the very same built-in lists, not to equal copies.
    // The removed listener hears nothing of it.
    expect(catalogue.catalogueMaterials).toBe(before);
    expect(seen).toHaveLength(1);
  });

  test('ignores what is older or the same, and builds the index of an update once', () => {
    const catalogue = freshCatalogue();
    const changed = jest.fn();
    catalogue.onCatalogueChange(changed);
    const first = update(5, { tag: 'a', materials: [added as MaterialOverride] });

    catalogue.installCatalogueUpdate(update(0, { tag: '' }));
    expect(catalogue.currentCatalogueUpdate()).toBeUndefined();
    catalogue.installCatalogueUpdate(first);
    const lists = catalogue.catalogueMaterials;
    catalogue.installCatalogueUpdate(update(4, { tag: 'older' }));
    // Same version and same tag, though a different object: it counts as already installed.
    catalogue.installCatalogueUpdate(update(5, { tag: 'a' }));
    catalogue.installCatalogueUpdate(null);
    expect(changed).toHaveBeenCalledTimes(1);

    // With the same version, another tag is enough for an update to be taken. The three calls come
    // from the first update, this one, and the first again.
    catalogue.installCatalogueUpdate(update(5, { tag: 'b' }));
    catalogue.installCatalogueUpdate(first);
    expect(changed).toHaveBeenCalledTimes(3);
    // Indexes are remembered by update object, so reinstalling `first` yields the same array.
    expect(catalogue.catalogueMaterials).toBe(lists);
  });

  test('an update that came before the catalogue is taken over, unless it cannot be', () => {
    const early = update(3, { materials: [added as MaterialOverride] });
    expect(freshCatalogue(early).catalogueMaterial('fresh')?.prompt).toBe('Что нового?');

    const broken = freshCatalogue(update(3, { collections: [{ id: 'nowhere' }] }));
    // The failed update isn't kept, so one with the same version 3 can still be installed
    // afterwards.
    expect(broken.currentCatalogueUpdate()).toBeUndefined();
    broken.installCatalogueUpdate(early);
    expect(broken.catalogueMaterial('fresh')?.prompt).toBe('Что нового?');
  });

  test('an unknown collection fails and changes nothing', () => {
    const catalogue = freshCatalogue();
    const before = catalogue.catalogueMaterials;
    // An unknown collection can be named in two places, by a new material or by a collection
    // override; both go through the same lookup.
    const broken = [
      update(1, { materials: [{ ...added, collection_id: 'nowhere' } as MaterialOverride] }),
      update(1, { collections: [{ id: 'collection-12' }] }),
    ];
    for (const each of broken) {
      expect(() => catalogue.installCatalogueUpdate(each)).toThrow('INVALID_COLLECTION');
    }
    expect(catalogue.catalogueMaterials).toBe(before);
    expect(catalogue.currentCatalogueUpdate()).toBeUndefined();
  });

  test('holds for one call only, even one that fails', () => {
    const catalogue = freshCatalogue();
    const before = catalogue.catalogueMaterials;
    const changes = update(9, { materials: [added as MaterialOverride] });
    // The material has no title of its own; the index gives it its prompt as title.
    expect(catalogue.withCatalogueUpdate(changes, () => catalogue.catalogueMaterial('fresh')?.title)).toBe(
      'Что нового?',
    );
    expect(() =>
      catalogue.withCatalogueUpdate(changes, () => {
        throw new Error('inside');
      }),
    ).toThrow('inside');
    expect(catalogue.catalogueMaterials).toBe(before);
    expect(catalogue.catalogueMaterial('fresh')).toBeUndefined();
    // Only the index is swapped during the call, so no update ever counts as installed.
    expect(catalogue.currentCatalogueUpdate()).toBeUndefined();
  });
});

test('a material without steps of its own is answered through a card made from it', () => {
  const material = { id: 'm', prompt: 'Кто?', adult: false } as const;
  const cards = [{ id: 'own', prompt: 'Шаг' }];
  // Steps of its own are returned as the same array, not as a copy.
  expect(live.materialCards({ ...material, format: 'scenario', cards })).toBe(cards);
  // For "person" the options of the material give way to the two fixed ones.
  expect(live.materialCards({ ...material, format: 'person', options: ['а', 'б'] })).toEqual([
    { id: 'm', prompt: 'Кто?', answerFormat: 'person', options: ['me', 'partner'] },
  ]);
  expect(live.materialCards({ ...material, format: 'choice', options: ['а', 'б'] })).toEqual([
    { id: 'm', prompt: 'Кто?', options: ['а', 'б'] },
  ]);
  expect(live.materialCards({ ...material, format: 'photo', drawing: true, photoCaption: true })).toEqual([
    { id: 'm', prompt: 'Кто?', answerFormat: 'photo', drawing: true, photoCaption: true },
  ]);
});

describe('catalogueForAction', () => {
  const override = (prompt: string, adult?: boolean): MaterialOverride => ({
    id: listed.id,
    material: { prompt, format: 'text', ...(adult === undefined ? {} : { adult }) },
  });
  const start = (prompt: string, type = 'SCENARIO_START') => ({
    type,
    session: { gameId: listed.id, cards: [{ id: listed.id, prompt }] },
  });
  const current = update(3, { materials: [added as MaterialOverride, override('Новый')] });

  test('keeps an update that already has the cards of the session, or nothing to say about them', () => {
    // In turn: the cards already match, the type starts no session, the wording is found neither
    // in the history nor in the authored text, and there are no cards.
    for (const action of [
      start('Новый'),
      start('Старый', 'MESSAGE'),
      start('Неизвестный'),
      { type: 'QUESTION_SEND' },
    ]) {
      expect(live.catalogueForAction(current, {}, action)).toBe(current);
    }
  });

  test('brings back the wording that the sender saw, and never makes an adult one harmless', () => {
    // The history is searched from its newest end: "Другой" doesn't match, then the harmless
    // "Старый" is found before the adult one.
    const history = { [listed.id]: [override('Старый', true), override('Старый'), override('Другой')] };
    const adult = update(3, { materials: [override('Новый', true)] });
    expect(live.catalogueForAction(current, history, start('Старый')).materials).toEqual([
      added,
      override('Старый'),
    ]);
    // The same earlier wording is chosen, but `adult` is carried over from the current override.
    expect(live.catalogueForAction(adult, history, start('Старый')).materials).toEqual([
      override('Старый', true),
    ]);

    const authored = {
      type: 'QUESTION_SEND',
      session: { gameId: listed.id, cards: live.materialCards(listed) },
    };
    // When the authored wording matches, the override is dropped, since the built-in material
    // already says the same. An adult one must stay as an override, or the flag would be lost.
    expect(live.catalogueForAction(current, {}, authored).materials).toEqual([added]);
    expect(live.catalogueForAction(adult, {}, authored).materials).toEqual([
      { id: listed.id, material: { ...listed, adult: true } },
    ]);
  });
});
