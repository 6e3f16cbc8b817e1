/*
 * Puts the whole catalogue together from the text modules while it is being loaded. The loop over
 * the frames joins each collection with its texts and dates and gathers the materials in the order
 * of the collections. The export at the end sorts them into batches, which leaves the order within
 * each collection alone. Retired entries and guessing games are read separately and never enter
 * the sorted list.
 */
import { collectionFrames } from './collections';
import { datesOf } from './dates';
import { type CollectionTexts, readLines, readMaterials } from './entries';
import { fullProfile } from './fullProfile';
import { categories, sections } from './sections';
import { attention } from './texts/attention';
import { dateCollections } from './texts/dateCollections';
import { discover } from './texts/discover';
import { flirting } from './texts/flirting';
import { fun } from './texts/fun';
import { guessTexts } from './texts/guess';
import { hot } from './texts/hot';
import { retiredCollectionTexts, retiredMaterialTexts } from './texts/retired';
import { rules } from './texts/rules';
import { stepTexts } from './texts/sharedSteps';
import type {
  CatalogueCollection,
  CatalogueData,
  CatalogueMaterial,
  GuessCollection,
  QuestionCategoryId,
  SelectionProfile,
} from './types';

/**
 * Keyed by collection id. If two modules used the same id, the later spread would win.
 */
const texts: Record<string, CollectionTexts> = {
  ...attention,
  ...discover,
  ...flirting,
  ...fun,
  ...hot,
  ...rules,
  ...dateCollections,
};

/**
 * The list of all materials starts with the first edition and goes on with what was added later, batch
 * by batch. The task of a day is picked by its place in this list, so whatever is new goes to the end.
 */
const firstEdition = /^(content|check-in-question|activity)-/;
/**
 * The first pattern that fits decides, so the narrow ones stand before the wide ones. With
 * `/^review-/` further up, the numbered packs would no longer come before the "tabu-" entries.
 */
const laterBatches = [
  /^content-(appreciation|beginning|values)-/,
  /^content-risk-ask-/,
  /^date-tuvora-/,
  /^actions-/,
  /^review-\d+-p[1-4]-/,
  /^tabu-/,
  /^review-/,
];

function batchOf(id: string): number {
  // The first edition keeps the −1 of `findIndex` and so sorts before batch 0.
  // "content-daily-mood-01" gives −1 and an id starting with "tabu-" gives 5. An id that fits
  // nothing gets 7 and goes to the end. The later batches are tried first because
  // "content-risk-ask-" fits the first edition as well.
  const batch = laterBatches.findIndex((pattern) => pattern.test(id));
  return batch >= 0 || firstEdition.test(id) ? batch : laterBatches.length;
}

const collections: CatalogueCollection[] = [];
const listed: CatalogueMaterial[] = [];

for (const frame of collectionFrames) {
  // A frame without texts is allowed; its materials may all come from `datesOf`.
  const { description, entries } = texts[frame.id] ?? { description: '', entries: '' };
  const materials = [...datesOf(frame.id), ...readMaterials(entries, frame.adult === true, stepTexts)];
  collections.push({ ...frame, description, materialIds: materials.map((material) => material.id) });
  listed.push(...materials);
}

/**
 * Question categories without an entry here leave the profile of a retired material undefined.
 */
const retiredProfiles: Partial<Record<QuestionCategoryId, SelectionProfile>> = {
  habits: fullProfile(1, ['gentle', 'home'], ['presence', 'words']),
  us: fullProfile(1, ['gentle', 'home'], ['presence', 'words']),
  humor: fullProfile(2, ['home'], ['humor', 'distraction']),
  flirt: fullProfile(1, ['sexual', 'home'], ['flirt', 'fantasies']),
};

/** The line of a retired material also names the category of its question: "activity-11-1 text humor | …". */
function retiredMaterial(cells: string[]): CatalogueMaterial[] {
  // For "activity-11-1 text humor" this gives the id, the kind "text" and the category "humor";
  // the second part of the id leads to "collection-11". The words must be parted by single spaces.
  const [id = '', kind, category] = (cells[0] ?? '').split(' ');
  const questionCategory = category as QuestionCategoryId;
  // The category has to be taken out of the line, because `readMaterials` would read a third word
  // as a flag and throw.
  const line = [`${id} ${kind}`, ...cells.slice(1)].join(' | ');
  return readMaterials(line, questionCategory === 'flirt', stepTexts).map((material) => ({
    ...material,
    questionCategory,
    selectionProfile: retiredProfiles[questionCategory],
    retiredCollectionIds: [`collection-${id.split('-')[1]}`],
  }));
}

/**
 * `materialIds` stays empty because retired materials name their collection themselves, through
 * `retiredCollectionIds`.
 */
const retiredCollections = Object.entries(retiredCollectionTexts).map(
  ([id, { title, description }]): CatalogueCollection => ({
    id,
    categoryId: 'discover',
    title,
    description,
    cover: { icon: 'archive', pattern: 'orbit' },
    materialIds: [],
    selectionProfile: {},
  }),
);

/**
 * In a line of situations the first two cells are the id and the prompt, the last one is the
 * discussion and whatever lies between are options. Five cells therefore make two options.
 */
const guessCollections = Object.entries(guessTexts).map(
  ([id, { title, minutes, adult, icon, situations }]): GuessCollection => ({
    id,
    title,
    minutes,
    adult: adult === true,
    cover: { icon, pattern: 'orbit' },
    situations: readLines(situations).map(([situationId = '', prompt = '', ...rest]) => ({
      id: situationId,
      prompt,
      options: rest.slice(0, -1),
      discussion: rest.at(-1) ?? '',
    })),
  }),
);

/** Everything that was written for the application, as `buildCatalogue` takes it. Never changed in place. */
export const authoredCatalogue: CatalogueData = {
  sections,
  categories,
  collections,
  materials: listed
    .map((material) => ({ material, batch: batchOf(material.id) }))
    .sort((a, b) => a.batch - b.batch || reviewPack(a.material.id) - reviewPack(b.material.id))
    .map(({ material }) => material),
  guessCollections,
  retiredCollections,
  retiredMaterials: readLines(retiredMaterialTexts).flatMap(retiredMaterial),
};

/**
 * Orders the packs within a batch: "-p3-" gives 3, and other ids give 0. Equal values keep their
 * order because the sort is stable. As a function declaration it can be used by the export above;
 * a `const` would not be ready at that point.
 */
function reviewPack(id: string): number {
  return Number(id.match(/^review-\d+-p(\d)-/)?.[1] ?? 0);
}
