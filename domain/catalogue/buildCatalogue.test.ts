/*
 * Checks `buildCatalogue` against one small catalogue in which each entry stands for a special
 * case. The three factories fill in the required fields, so the data shows just what matters. The
 * index is built once, with "secret" hidden, and every test reads from it. Changing one entry of
 * `data` can therefore alter the expected values of several tests.
 */
import { buildCatalogue } from './buildCatalogue';
import type {
  CatalogueCategory,
  CatalogueCollection,
  CatalogueData,
  CatalogueMaterial,
  SelectionProfile,
} from './types';

/**
 * The starting point of each category here. As it says `sexual: false`, a true value in a result
 * can't come from the category's profile.
 */
const calm: SelectionProfile = {
  energy: 1,
  gentle: true,
  adventure: false,
  sexual: false,
  home: true,
  preparation: false,
  intents: ['presence'],
};

const category = (id: string, fields: Partial<CatalogueCategory> = {}): CatalogueCategory => ({
  id,
  title: id,
  icon: 'heart',
  adult: false,
  defaultQuestionCategory: 'habits',
  selectionProfile: calm,
  daily: false,
  authoredKeywords: [],
  authoredPriority: 0,
  authoredDefault: false,
  presentation: 'rail',
  ...fields,
});

const collection = (
  id: string,
  materialIds: string[],
  fields: Partial<CatalogueCollection> = {},
): CatalogueCollection => ({
  id,
  categoryId: 'talks',
  title: id,
  description: '',
  cover: { icon: 'heart', pattern: 'tiles' },
  materialIds,
  selectionProfile: {},
  ...fields,
});

/**
 * The prompt contains the id, so a title that fell back to the prompt is easy to recognise.
 */
const material = (id: string, fields: Partial<CatalogueMaterial> = {}): CatalogueMaterial => ({
  id,
  prompt: `О чём ${id}?`,
  format: 'text',
  adult: false,
  ...fields,
});

/**
 * "gone" is listed but has no material, and "constructor" is a material in no collection. "pun"
 * stands in an ordinary and in an adult collection. "jokes" belongs to "talks" and is also claimed
 * by the retired "attic".
 */
const data: CatalogueData = {
  categories: [category('talks'), category('nights', { adult: true, defaultQuestionCategory: 'sex' })],
  collections: [
    collection('evening', ['tea', 'gone', 'old', 'walk'], {
      selectionProfile: { energy: 2, intents: ['words', 'presence'] },
    }),
    collection('jokes', ['tea', 'pun'], {
      questionCategory: 'humor',
      selectionProfile: { adventure: true, home: false, intents: ['humor', 'presence'] },
    }),
    collection('velvet', ['whisper', 'pun'], { categoryId: 'nights' }),
    collection('hidden', ['secret']),
  ],
  materials: [
    material('tea', { title: 'Чай' }),
    material('walk', { title: '' }),
    material('pun', { questionCategory: 'flirt' }),
    material('whisper', { questionCategory: 'habits' }),
    material('secret', { adult: true }),
    material('constructor'),
  ],
  retiredCategories: [{ ...category('attic'), collectionIds: ['jokes'] }],
  retiredCollections: [collection('dusty', ['tea'], { categoryId: 'attic' })],
  retiredMaterials: [material('old', { retiredCollectionIds: ['dusty', 'evening'] })],
};

const catalogue = buildCatalogue(data, new Set(['secret']));
const ids = (records: { id: string }[]) => records.map(({ id }) => id);
/**
 * Throws on an unknown id, so the tests can use the result without checking for undefined.
 */
function get(id: string) {
  const found = catalogue.material(id);
  if (!found) throw new Error(`No material ${id}`);
  return found;
}

test('places every material, live ones through their collections and retired ones by their own list', () => {
  const place = ({ title, collectionIds, collectionId, categoryId }: ReturnType<typeof get>) => [
    title,
    collectionIds,
    collectionId,
    categoryId,
  ];
  // Live collections come before retired ones, so "dusty" is last and "evening" becomes the home.
  expect(place(get('tea'))).toEqual(['Чай', ['evening', 'jokes', 'dusty'], 'evening', 'talks']);
  expect(place(get('walk'))).toEqual(['О чём walk?', ['evening'], 'evening', 'talks']);
  // The material's own list wins over the collections that name it: "dusty" stands first there,
  // which leads to "attic".
  expect(place(get('old'))).toEqual(['О чём old?', ['dusty', 'evening'], 'dusty', 'attic']);
  expect(place(get('constructor'))).toEqual(['О чём constructor?', [], '', '']);
});

test('lists only what is live and not hidden, and finds everything by its id', () => {
  expect(ids(catalogue.materials)).toEqual(['tea', 'walk', 'pun', 'whisper', 'constructor']);
  // "gone" is skipped because nothing has that id, while the retired "old" keeps its place between
  // the others.
  expect(ids(catalogue.collectionMaterials('evening'))).toEqual(['tea', 'old', 'walk']);
  expect(catalogue.collectionMaterials('hidden')).toEqual([]);
  // Names that every object inherits must not be found as ids.
  expect(catalogue.collectionMaterials('toString')).toEqual([]);
  expect(ids(catalogue.categoryCollections('talks'))).toEqual(['evening', 'jokes']);
  // "jokes" comes in through the list of the retired category, "dusty" through its own
  // `categoryId`.
  expect(ids(catalogue.categoryCollections('attic'))).toEqual(['jokes', 'dusty']);

  // `toBe` compares identity: a lookup returns the same object each time, even for a hidden
  // material.
  expect(catalogue.material('secret')).toBe(catalogue.material('secret'));
  expect(catalogue.collection('dusty')?.categoryId).toBe('attic');
  expect(catalogue.category('attic')?.id).toBe('attic');
  expect([catalogue.material(''), catalogue.collection(null), catalogue.category('gone')]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
});

test('one adult collection makes a material adult everywhere, and with it the collections that list it', () => {
  expect(catalogue.adult(get('tea'))).toBe(false);
  // "pun" isn't marked itself; the category of "velvet" makes it adult. "tea" shares "jokes" with
  // it and stays as it was, so the mark doesn't travel on from material to material.
  expect(catalogue.adult(get('pun'))).toBe(true);
  expect(['evening', 'jokes', 'velvet', 'hidden', 'gone'].map(catalogue.collectionAdult)).toEqual([
    false,
    true,
    true,
    true,
    false,
  ]);
});

test('an adult material asks about sex or flirt, whatever it says itself', () => {
  // "tea" gets 'habits' although "jokes" says 'humor', since only the first collection counts.
  // 'flirt' stays for the adult "pun", whereas the 'habits' of "whisper" turns into 'sex'.
  const categories = ['tea', 'walk', 'pun', 'whisper'].map((id) => catalogue.questionCategory(get(id)));
  expect(categories).toEqual(['habits', 'habits', 'flirt', 'sex']);
});

test('a material inherits from its category, then its collections, then itself', () => {
  expect(catalogue.profile(get('walk'))).toEqual({ ...calm, energy: 2, intents: ['presence', 'words'] });
  // Three collections meet here with energies 2, 1 and 1, and the highest wins. One `adventure:
  // true` is enough, one `home: false` is too, and only the intent that all three share is left.
  expect(catalogue.profile(get('tea'))).toEqual({
    energy: 2,
    gentle: true,
    adventure: true,
    sexual: false,
    home: false,
    preparation: false,
    intents: ['presence'],
  });
  expect(catalogue.profile(get('whisper')).sexual).toBe(true);
});
