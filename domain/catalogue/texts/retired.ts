import type { CollectionTexts } from '../entries';

/**
 * Activities and collections that are no longer offered. Answers that people gave to them still show
 * their texts, so nothing here is ever deleted. The kind of question stands behind the kind of answer.
 */
export const retiredMaterialTexts = `
`;

export const retiredCollectionTexts: Record<string, Omit<CollectionTexts, 'entries'> & { title: string }> = {
  'collection-12': { title: '', description: '' },
  'collection-13': { title: '', description: '' },
  'collection-14': { title: '', description: '' },
  'collection-18': { title: '', description: '' },
  'collection-19': { title: '', description: '' },
  'collection-20': { title: '', description: '' },
};
