import type { CollectionCover } from '@/domain/catalogue/types';

/** A collection of the catalogue, or the questionnaire «Мои тонкости», which is shown as one. */
export type ShownCollection = {
  id: string;
  title: string;
  shortTitle?: string;
  cover?: Partial<CollectionCover>;
  count?: number;
};

export type CollectionProps = { collection: ShownCollection; onOpen: () => void; adult?: boolean };

/** The background of a collection's card when the collection has no colour of its own. */
export const PLAIN_SURFACE = '#533A43';
