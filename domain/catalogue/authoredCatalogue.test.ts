/*
 * Pins down the written catalogue so that an edit to the texts cannot silently shift what other
 * data relies on. One test runs `findFaults` over the real catalogue and another over a broken
 * sample, which shows that the messages really appear. The remaining tests read the lists taken
 * from `authoredCatalogue` and compare ids, counts and positions. They share that data without
 * changing it, so they can run in any order.
 */
import { hashUnits } from '@/domain/base/hash';
import { authoredCatalogue } from './data';
import { findFaults } from './findFaults';
import type { CatalogueData } from './types';

/**
 * Both defaults stand in for optional lists. If one went missing, the tests below would fail on a
 * length or an id instead of a TypeError.
 */
const { collections, materials, retiredMaterials = [], guessCollections = [] } = authoredCatalogue;

test('no entry breaks a rule of the catalogue', () => {
  expect(findFaults(authoredCatalogue)).toEqual([]);
});

test('the editor sees what is wrong with an entry, and says it', () => {
  // `as const` keeps `format` as the literal 'text'. Widened to string, the spread entries below
  // would no longer fit `CatalogueMaterial`.
  const text = { format: 'text', adult: false } as const;
  // The faults are deliberate, so don't tidy these texts. The third prompt differs from the first
  // only in «нашел», the missing "(а)" and "?!", and must still count as the same. The last
  // material is left out of `materialIds` on purpose, and "Коротко?" has exactly the 8 characters
  // its message names.
  const broken: CatalogueData = {
    categories: [],
    collections: [
      {
        id: 'evenings',
        categoryId: 'attention',
        title: 'Вечера',
        description: 'Коротко.',
        cover: { icon: 'sun', pattern: 'tiles' },
        materialIds: ['evening-text-01', 'evening-text-02', 'evening-text-03', 'evening-photo-1'],
        selectionProfile: {},
      },
    ],
    materials: [
      { ...text, id: 'evening-text-01', prompt: 'Что ты сегодня нашёл(а) в кармане?' },
      { ...text, id: 'evening-text-02', prompt: 'Кого {partner:ins} сегодня удивил(о)?' },
      { ...text, id: 'evening-text-03', prompt: 'Что ты сегодня нашел в кармане?!' },
      { ...text, id: 'evening-photo-1', prompt: 'Сфотографируй вечерний чай.', format: 'photo' },
      { ...text, id: 'evening-text-04', prompt: 'Коротко?', options: ['Да', 'Да'] },
    ],
  };
  // Joined into one text, so each pattern may match any fault. Further faults or another order
  // don't fail the test.
  const faults = findFaults(broken).join('\n');
  for (const part of [
    /evenings: the description has 8 characters/,
    /evening-text-01: «нашёл\(а\)» would come out wrong/,
    /evening-text-02: \{partner:ins\} is no placeholder/,
    /evening-text-02: «удивил\(о\)»: this ending isn't known/,
    /evening-text-03: says the same as "evening-text-01"/,
    /evening-photo-1: a photo is always sent/,
    /evening-text-04: stands in no collection/,
    /evening-text-04: the text has 8 characters/,
    /evening-text-04: options belong to "choice"/,
    /evening-text-04: needs two or more different answers/,
  ]) {
    expect(faults).toMatch(part);
  }
});

/**
 * The batches of the first catalogue are closed: people's answers and other tables name their ids, so
 * nothing in them may go missing or change its place. New texts get ids of a batch of their own.
 * The last column is a hash of the ids in their order.
 */
test.each([
  [/^content-daily-mood-\d\d$/, 15, 2, 'vzy6o9'],
  [/^check-in-question-\d\d+$/, 31, 0, '1anz9sy'],
  [/^content-check-in-day-/, 7, 3, 'qi15ot'],
  [/^content-check-in-stories-/, 8, 3, '1cha7fn'],
  [/^content-daily-wants-/, 17, 3, 'fjjcvj'],
  [/^content-check-in-come-here-/, 11, 1, '5gqwie'],
  [/^content-collection-(?!2[123])\d\d-\d\d$/, 277, 66, '14ik4zy'],
  [/^content-fun-(convince|advice|twist)-/, 48, 6, '4gzjy'],
  [/^content-risk-ask-/, 33, 0, 'h1hv6i'],
  [/^content-(appreciation|beginning|values)-/, 3, 0, '1eo5gec'],
  [/^activity-(17|29|31|34)-/, 5, 0, '1d4wvwe'],
  [/^content-hot-play-/, 15, 9, '1rh7jos'],
  [/^content-hot-roles-\d\d-(character|opening|play)$/, 45, 15, 'b4550r'],
  [/^content-hot-stories-\d\d-(prepare|agreement|scene|after)$/, 60, 15, 'k3ai0w'],
  [/^content-collection-\d\d-\d\d-(proposal|agreement)$/, 8, 0, 'uc6p37'],
  [/^activity-2[1-4]-\d$|^content-(dates-|collection-2[123]-)/, 90, 0, '1dw4myp'],
  [/^date-tuvora-/, 76, 0, 'kladm3'],
  [/^tabu-G2-/, 51, 0, '1jjioci'],
  [/^actions-20261205-/, 112, 107, '47tblq'],
  [/^review-202612/, 162, 58, '16572rs'],
])('the batch %s is complete', (ids, count, oneWay, hash) => {
  // Filtering keeps the order of `materials`, so a moved entry shows as well as a lost one. A new
  // id that fits an old pattern also fails here, because the count grows.
  const batch = materials.filter((material) => ids.test(material.id));
  expect(batch).toHaveLength(count);
  // The hash covers ids only, so a prompt may be reworded freely. Swapping two ids leaves the
  // count as it was but changes the joined text and with it the hash.
  expect(hashUnits(batch.map(({ id }) => id).join()).toString(36)).toBe(hash);
  expect(batch.filter((material) => material.interaction === 'one-way')).toHaveLength(oneWay);
});

test('what other tables name is there', () => {
  const ids = new Set(materials.map((material) => material.id));
  const named = [
    'content-collection-05-02',
    'content-collection-05-05',
    'content-collection-05-10',
    'content-collection-05-14',
    'content-collection-17-04',
    'content-collection-17-08',
    'content-collection-17-13',
    'content-collection-31-10',
    'content-collection-34-20',
    'content-collection-38-13',
    'content-check-in-come-here-05',
    'content-fun-advice-11',
  ];
  // Comparing the missing ids with an empty list makes a failure print exactly which ones are
  // gone.
  expect(named.filter((id) => !ids.has(id))).toEqual([]);
  expect(retiredMaterials).toHaveLength(53);
  // Phones name the collection of a guessing game by these ids.
  const guessed = 'travel home fun free-time awkward first-date company flirt hot'.split(' ');
  // `arrayContaining` lets further guessing games be added, while these nine must stay.
  expect(guessCollections.map(({ id }) => id)).toEqual(
    expect.arrayContaining(guessed.map((name) => `guess-${name}`)),
  );
  // This comparison is exact: the guess sections must name each game once, in the order of
  // `guessCollections`.
  expect(guessCollections.map((collection) => collection.id)).toEqual(
    authoredCatalogue.sections?.flatMap((section) => (section.kind === 'guess' ? section.collectionIds : [])),
  );
});

test('a couple gets its 76 tasks of the day in the order in which they were written', () => {
  const attention = new Set(
    collections
      .filter(({ categoryId }) => categoryId === 'attention')
      .flatMap(({ materialIds }) => materialIds),
  );
  // The order comes from `materials`, not from the collections, which only decide what belongs to
  // the set.
  const tasks = materials.filter(({ id, format, interaction }) => {
    return attention.has(id) && format === 'text' && interaction !== 'one-way';
  });
  expect(tasks).toHaveLength(76);
  expect(tasks[0]?.id).toBe('content-daily-mood-01');
  // Of the 76 tasks, the last ten (76 − 66) must come from the review batches. One of those ids
  // further up would move later tasks to other places.
  expect(tasks.slice(66).every(({ id }) => id.startsWith('review-'))).toBe(true);
});
