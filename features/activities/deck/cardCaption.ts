import type { CatalogueIndex } from '@/domain/catalogue/buildCatalogue';
import type { CardNavigation } from '@/ui/activity/cardNavigation';
import { stackCategoryLabel } from '@/ui/activity/cardPalettes';

// Reads the texts that name a card's step, category and kind, and finds its label and its colours by them.

type Catalogue = Pick<CatalogueIndex, 'collections' | 'category'>;

export type CardSeries = NonNullable<CardNavigation['series']>;

/** Reads "3 / 7" and "3 из 7". The count is 0 where there is none. */
export function readProgress(progress = ''): { step: number; count: number } {
  const [step, count] = progress.split(/\/|из/).map(Number);
  return { step: Math.max(1, step || 1), count: count || 0 };
}

function collectionCalled(catalogue: Catalogue, name: string) {
  return catalogue.collections.find(({ title, shortTitle }) => title === name || shortTitle === name);
}

/** The label of a card. Where `category` names a collection, it is the title of that collection's category. */
export function cardLabel(catalogue: Catalogue, category: string): string {
  const collection = collectionCalled(catalogue, category);
  return stackCategoryLabel(catalogue.category(collection?.categoryId)?.title ?? category);
}

/** The name of a card's palette, which `stackColor` takes as its category. */
export function cardPalette(catalogue: Catalogue, category: string, kind?: string): string {
  if (kind === 'Свидание') return 'dates';
  if (kind === 'Сценарий') return 'scenarios';
  return collectionCalled(catalogue, category)?.categoryId ?? category;
}
