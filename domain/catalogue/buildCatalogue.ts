/*
 * Builds lookup tables from the catalogue's data once and returns functions that answer from them.
 * Collections and categories are indexed first, then the collections each material stands in, and
 * only then the materials, whose home is worked out from both. The returned functions share these
 * tables and the set of hidden ids. The tables don't follow later changes to the data, so a
 * changed catalogue needs a new index.
 */
import { inheritSelectionProfile } from './selectionProfile';
import type {
  CatalogueCategory,
  CatalogueCollection,
  CatalogueData,
  CatalogueMaterial,
  IndexedMaterial,
  QuestionCategoryId,
  RetiredCategory,
  SelectionProfile,
} from './types';

/**
 * Answers everything that is asked of one version of the catalogue. Lookups by id also find what is
 * retired or hidden, since sessions, favourites and calendar entries go on naming it; lists leave it out.
 */
export type CatalogueIndex = Omit<CatalogueData, 'materials'> & {
  /** Without those that are retired or hidden. */
  materials: IndexedMaterial[];
  /**
   * An id that is missing, null, empty or unknown gives undefined.
   */
  material(id?: string | null): IndexedMaterial | undefined;
  collection(id?: string | null): CatalogueCollection | undefined;
  category(id?: string | null): CatalogueCategory | undefined;
  /**
   * Keeps the order of the collection's own list. Retired materials stay in; hidden and unknown
   * ones are left out.
   */
  collectionMaterials(collectionId: string): IndexedMaterial[];
  categoryCollections(categoryId: string): CatalogueCollection[];
  adult(material: IndexedMaterial): boolean;
  collectionAdult(collectionId: string): boolean;
  questionCategory(material: IndexedMaterial): QuestionCategoryId;
  /**
   * `sexual` in the result is always the answer of `adult`, whatever the profiles say.
   */
  profile(material: IndexedMaterial): SelectionProfile;
};

/**
 * Of two items with the same id, the first one counts. An update of the catalogue may bring back a retired id, and
 * callers put the retired items last.
 */
function byId<Item extends { id: string }>(items: readonly Item[]): Map<string, Item> {
  const map = new Map<string, Item>();
  // Without the check a later item would replace an earlier one, and a retired entry would win
  // over its live successor.
  for (const item of items) if (!map.has(item.id)) map.set(item.id, item);
  return map;
}

export function buildCatalogue(data: CatalogueData, hidden: ReadonlySet<string> = new Set()): CatalogueIndex {
  const retiredCategories: RetiredCategory[] = data.retiredCategories ?? [];
  // Live collections go first for two reasons: `byId` keeps the first of equal ids, and the first
  // collection found for a material becomes its home.
  const allCollections = [...data.collections, ...(data.retiredCollections ?? [])];
  const collections = byId(allCollections);
  const categories = byId<CatalogueCategory>([...data.categories, ...retiredCategories]);

  // From a material's id to the collections that list it, in catalogue order. The `includes` check
  // keeps a collection from appearing twice when it repeats a material.
  const homes = new Map<string, string[]>();
  for (const { id: collectionId, materialIds } of allCollections) {
    for (const id of materialIds) {
      const found = homes.get(id);
      if (!found) homes.set(id, [collectionId]);
      else if (!found.includes(collectionId)) found.push(collectionId);
    }
  }

  const index = (material: CatalogueMaterial): IndexedMaterial => {
    // A retired material's own list replaces the collections found, it doesn't add to them. With
    // neither, the home and the category become empty strings.
    const collectionIds = material.retiredCollectionIds ?? homes.get(material.id) ?? [];
    const collectionId = collectionIds[0] ?? '';
    return {
      ...material,
      title: material.title || material.prompt,
      collectionIds,
      collectionId,
      categoryId: collections.get(collectionId)?.categoryId ?? '',
    };
  };
  const live = data.materials.map(index);
  const materials = byId([...live, ...(data.retiredMaterials ?? []).map(index)]);

  const find = <Item>(items: Map<string, Item>, id?: string | null) => (id ? items.get(id) : undefined);
  // Retired materials count as shown, so a collection that holds nothing else is still listed.
  const shown = (id: string) => !hidden.has(id) && materials.has(id);

  // Looks at the marks of the collections and categories themselves, never at `collectionAdult`.
  // That function asks this one about each material, so the two would call each other without end.
  const adult = (material: IndexedMaterial): boolean =>
    material.adult ||
    material.selectionProfile?.sexual === true ||
    material.collectionIds.some((id) => {
      const collection = collections.get(id);
      const category = find(categories, collection?.categoryId);
      return (
        collection?.adult === true ||
        collection?.selectionProfile.sexual === true ||
        category?.adult === true ||
        category?.selectionProfile.sexual === true
      );
    });

  // The spread must come first, since `materials` replaces the raw list with the indexed one.
  return {
    ...data,
    materials: hidden.size ? live.filter(({ id }) => !hidden.has(id)) : live,
    material: (id) => find(materials, id),
    collection: (id) => find(collections, id),
    category: (id) => find(categories, id),

    collectionMaterials: (collectionId) =>
      (collections.get(collectionId)?.materialIds ?? []).flatMap((id) => {
        const material = hidden.has(id) ? undefined : materials.get(id);
        return material ? [material] : [];
      }),

    categoryCollections(categoryId) {
      // A retired category may also claim collections by id and reach retired ones. A live
      // category sees live collections only, so a retired collection that names it doesn't turn up
      // there.
      const retired = retiredCategories.find(({ id }) => id === categoryId);
      const candidates = retired ? allCollections : data.collections;
      return candidates.filter(
        (collection) =>
          (collection.categoryId === categoryId || retired?.collectionIds.includes(collection.id)) &&
          collection.materialIds.some(shown),
      );
    },

    adult,

    // Hidden materials count here too, so hiding the adult one doesn't change the answer for its
    // collection.
    collectionAdult: (collectionId) =>
      (collections.get(collectionId)?.materialIds ?? []).some((id) => {
        const material = materials.get(id);
        return material !== undefined && adult(material);
      }),

    questionCategory(material) {
      // Only the home collection and its category are asked, not the others that list the
      // material.
      const own =
        material.questionCategory ??
        collections.get(material.collectionId)?.questionCategory ??
        categories.get(material.categoryId)?.defaultQuestionCategory;
      // `own` is only missing for a material of an unknown collection.
      const category = own ?? 'habits';
      // For an adult material 'habits' becomes 'sex', while 'flirt' stays.
      return category !== 'flirt' && category !== 'sex' && adult(material) ? 'sex' : category;
    },

    profile(material) {
      // Gives one profile for each collection, with the collection's fields laid over those of its
      // category. A collection of an unknown category adds nothing.
      const profiles = material.collectionIds.flatMap((id) => {
        const collection = collections.get(id);
        const category = find(categories, collection?.categoryId);
        return category ? [{ ...category.selectionProfile, ...collection?.selectionProfile }] : [];
      });
      return { ...inheritSelectionProfile(profiles, material.selectionProfile), sexual: adult(material) };
    },
  };
}
