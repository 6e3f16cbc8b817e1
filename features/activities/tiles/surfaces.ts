import { catalogueCollection, categoryCollections } from '@/domain/catalogue/liveCatalogue';
import { luminance } from '@/ui/activity/cardPalettes';
import { cataloguePresentationConfig } from './cataloguePresentationConfig';

export const darkInk = '#493237';
const lightInk = '#FFF3E5';

/** The collections of a category take the colours of its palette in turn. Some categories have none. */
export function collectionSurface(collectionId: string): string | undefined {
  const collection = catalogueCollection(collectionId);
  if (!collection) return undefined;
  const { artworkPalettes, textPalettes } = cataloguePresentationConfig;
  const palette = artworkPalettes[collection.categoryId] ?? textPalettes[collection.categoryId];
  const position = categoryCollections(collection.categoryId).findIndex(({ id }) => id === collectionId);
  return palette?.[Math.max(0, position) % palette.length];
}

/** The colour in which text can be read on a background given as `#RRGGBB`. */
export const surfaceForeground = (colour: string): string => (luminance(colour) > 0.3 ? darkInk : lightInk);
