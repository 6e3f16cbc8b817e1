import { buildCatalogue, type CatalogueIndex } from './buildCatalogue';
import { onCatalogueUpdate } from './catalogueUpdate';
import { authoredCatalogue } from './data';
import type {
  CatalogueCategory,
  CatalogueCollection,
  CatalogueData,
  CatalogueMaterial,
  CatalogueSection,
  CatalogueUpdate,
  CollectionOverride,
  GuessCollection,
  IndexedMaterial,
  MaterialCard,
  MaterialOverride,
} from './types';

const builtIn = buildCatalogue(authoredCatalogue);
/** The catalogue in use: the built-in one, with the server's latest update applied if there is one. */
let current = builtIn;

const listeners = new Set<() => void>();
const indexes = new WeakMap<CatalogueUpdate, CatalogueIndex>();

// Reading the current catalogue

/**
 * Lists are replaced and never changed, so that a caller can tell a change by the list's identity.
 * Read them when you need them: a copy kept at import time goes stale.
 */
export let catalogueCategories: readonly CatalogueCategory[] = builtIn.categories;
export let catalogueCollections: readonly CatalogueCollection[] = builtIn.collections;
export let catalogueMaterials: readonly IndexedMaterial[] = builtIn.materials;

export const catalogueSections: readonly CatalogueSection[] =
  builtIn.sections ?? builtIn.categories.map(({ id }) => ({ kind: 'category', id }));
export const guessCollections: readonly GuessCollection[] = builtIn.guessCollections ?? [];

export const guessCollection = (id?: string | null) => guessCollections.find((found) => found.id === id);

/** The id by which a guessing collection is opened, planned and kept, as if it were a game. */
export const guessGameId = (collectionId: string): string => `guess:${collectionId}`;

export const guessCollectionOf = (gameId: string) =>
  guessCollections.find(({ id }) => guessGameId(id) === gameId);

/** The whole catalogue as one object, which an update replaces. A render gets it from `useCatalogue`. */
export const currentCatalogue = (): CatalogueIndex => current;

export const catalogueMaterial: CatalogueIndex['material'] = (id) => current.material(id);
export const catalogueCollection: CatalogueIndex['collection'] = (id) => current.collection(id);
export const catalogueCategory: CatalogueIndex['category'] = (id) => current.category(id);
export const collectionMaterials: CatalogueIndex['collectionMaterials'] = (id) =>
  current.collectionMaterials(id);
export const categoryCollections: CatalogueIndex['categoryCollections'] = (id) =>
  current.categoryCollections(id);

export const materialAdult: CatalogueIndex['adult'] = (material) => current.adult(material);
export const collectionAdult: CatalogueIndex['collectionAdult'] = (id) => current.collectionAdult(id);
export const materialQuestionCategory: CatalogueIndex['questionCategory'] = (material) =>
  current.questionCategory(material);
export const materialSelectionProfile: CatalogueIndex['profile'] = (material) => current.profile(material);

/** The steps of a material. A material without `cards` is a single step, which is made here from its own fields. */
export function materialCards(material: CatalogueMaterial): MaterialCard[] {
  if (material.cards) return material.cards;
  const card: MaterialCard = { id: material.id, prompt: material.prompt };
  if (material.photoCaption) card.photoCaption = true;
  if (material.textAlternative) card.textAlternative = true;
  if (material.drawing) card.drawing = true;
  if (material.answerSuggestions) card.answerSuggestions = [...material.answerSuggestions];
  if (material.options) card.options = [...material.options];
  if (material.format === 'person') {
    card.answerFormat = 'person';
    card.options = ['me', 'partner'];
  } else if (material.format === 'photo' || material.format === 'voice') {
    card.answerFormat = material.format;
  }
  return [card];
}

// How the catalogue changes

/** Calls the listener after every change, before anybody reads the new lists. The returned function removes it. */
export function onCatalogueChange(listener: () => void): () => void {
  listeners.add(listener);
  return () => {
    listeners.delete(listener);
  };
}

/**
 * Runs the work as if the update were installed. The work has to be synchronous, since everybody else
 * sees the same catalogue meanwhile.
 */
export function withCatalogueUpdate<Result>(update: CatalogueUpdate, work: () => Result): Result {
  const before = current;
  makeCurrent(indexOf(update));
  try {
    return work();
  } finally {
    makeCurrent(before);
  }
}

function makeCurrent(index: CatalogueIndex): void {
  if (index === current) return;
  current = index;
  catalogueCategories = index.categories;
  catalogueCollections = index.collections;
  catalogueMaterials = index.materials;
  for (const listener of listeners) listener();
}

onCatalogueUpdate((update) => makeCurrent(indexOf(update)));

function indexOf(update: CatalogueUpdate): CatalogueIndex {
  if (!update.materials.length && !update.collections?.length) return builtIn;
  const known = indexes.get(update);
  if (known) return known;
  const hidden = new Set(update.materials.filter((override) => override.hidden).map(({ id }) => id));
  const index = buildCatalogue(mergeCatalogueOverrides(update.materials, update.collections), hidden);
  indexes.set(update, index);
  return index;
}

/**
 * The catalogue that comes with the application, with these overrides applied. `authoredCatalogue` itself stays as it
 * is: changed records are copies.
 */
export function mergeCatalogueOverrides(
  materialOverrides: readonly MaterialOverride[],
  collectionOverrides: readonly CollectionOverride[] = [],
): CatalogueData {
  const materials = [...authoredCatalogue.materials];
  const positions = new Map(materials.map(({ id }, position) => [id, position]));
  const collections = authoredCatalogue.collections.map((collection) => ({
    ...collection,
    materialIds: [...collection.materialIds],
  }));
  const collection = (id?: string) => {
    const found = collections.find((candidate) => candidate.id === id);
    if (!found) throw new Error('INVALID_COLLECTION');
    return found;
  };

  for (const { id, recommendationTags } of collectionOverrides) {
    collection(id).recommendationTags = { ...recommendationTags };
  }
  for (const { id, collection_id, material } of materialOverrides) {
    const position = positions.get(id);
    if (position !== undefined) {
      materials[position] = { ...(materials[position] as CatalogueMaterial), ...material, id };
      continue;
    }
    const { materialIds } = collection(collection_id);
    positions.set(id, materials.length);
    materials.push({ ...(material as CatalogueMaterial), id });
    if (!materialIds.includes(id)) materialIds.push(id);
  }
  return { ...authoredCatalogue, materials, collections };
}

type SessionAction = { type: string; session?: { gameId?: string; cards?: readonly MaterialCard[] } };

/**
 * The update by which to check an action that starts a session. For a phone that hasn't got the latest wording of a
 * material yet, this is the update with the earlier wording. A material that has become adult stays adult.
 *
 * @param history the earlier overrides of each material, oldest first
 */
export function catalogueForAction(
  update: CatalogueUpdate,
  history: Readonly<Record<string, readonly MaterialOverride[]>>,
  action: SessionAction,
): CatalogueUpdate {
  const { type, session } = action;
  const cards = session?.cards;
  if ((type !== 'SCENARIO_START' && type !== 'QUESTION_SEND') || !cards) return update;

  const override = update.materials.find(({ id }) => id === session.gameId || id === cards[0]?.id);
  if (!override) return update;
  const matches = ({ id, material }: Pick<MaterialOverride, 'id' | 'material'>) =>
    sameCards(materialCards({ ...(material as CatalogueMaterial), id }), cards);
  if (matches(override)) return update;

  const earlier = Object.hasOwn(history, override.id) ? history[override.id] : undefined;
  const authored = authoredCatalogue.materials.find(({ id }) => id === override.id);
  const { adult } = override.material;
  const replacement =
    [...(earlier ?? [])].reverse().find(matches) ??
    (authored && matches({ id: authored.id, material: authored })
      ? { ...override, material: authored }
      : undefined);
  if (!replacement) return update;

  const sentAsAuthored = replacement.material === authored && !adult;
  return {
    ...update,
    materials: update.materials.flatMap((candidate) => {
      if (candidate !== override) return [candidate];
      if (sentAsAuthored) return [];
      return [adult ? { ...replacement, material: { ...replacement.material, adult } } : replacement];
    }),
  };
}

function sameCards(some: readonly MaterialCard[], others: readonly MaterialCard[]): boolean {
  const shape = ({ id, prompt, options, answerFormat }: MaterialCard) =>
    JSON.stringify([id, prompt, options, answerFormat]);
  return some.length === others.length && some.every((card, i) => shape(card) === shape(others[i] ?? card));
}
