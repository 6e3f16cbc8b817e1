import { collectionSummary } from '@/domain/activities/catalogueDisplay';
import {
  catalogueCategory,
  catalogueSections,
  categoryCollections,
  collectionAdult,
} from '@/domain/catalogue/liveCatalogue';
import type { CatalogueCategory, CatalogueCollection } from '@/domain/catalogue/types';
import { cataloguePresentationConfig } from '@/features/activities/tiles/cataloguePresentationConfig';

export type SectionEntry = CatalogueCollection &
  ReturnType<typeof collectionSummary> & {
    adult: boolean;
    /** Its place in the section before any ranking. The entry's colour depends on it, so ranking changes no colours. */
    position: number;
  };

export type Section = { id: string; title: string; category: CatalogueCategory; entries: SectionEntry[] };

const { sectionIds, sectionTitles, mergedCategoryIds, textPalettes, textCategories, artworkPalettes } =
  cataloguePresentationConfig;

const placed = new Set([...sectionIds, ...Object.values(mergedCategoryIds).flat()]);

/** The sections of the tab «Активности», from the top. */
export const shownSectionIds: readonly string[] = [
  ...sectionIds,
  ...catalogueSections.flatMap(({ kind, id }) => (kind === 'category' && !placed.has(id) ? id : [])),
];

/** A category with those that are merged into it, and all their collections. */
export function catalogueSection(id: string): Section | undefined {
  const category = catalogueCategory(id);
  if (!category) return undefined;
  const collections = [id, ...(mergedCategoryIds[id] ?? [])].flatMap((one) => categoryCollections(one));
  const entries = collections.map((collection, position) => ({
    ...collection,
    ...collectionSummary(collection.id),
    adult: collectionAdult(collection.id),
    position,
  }));
  return { id, title: sectionTitles[id] ?? category.title, category, entries };
}

const inTurn = (palette: readonly string[] | undefined, { position }: SectionEntry) =>
  palette?.[position % palette.length];

export const textTone = (sectionId: string, entry: SectionEntry): string | undefined =>
  inTurn(textPalettes[sectionId], entry) ?? textCategories[sectionId];

export const artworkSurface = (sectionId: string, entry: SectionEntry): string | undefined =>
  inTurn(artworkPalettes[sectionId], entry);
