import type { CollectionTexts } from '../entries';

/** The collections of dates. Most of their dates stand in files of their own beside this one. */
export const dateCollections: Record<string, CollectionTexts> = {
  // Домашний уют
  'collection-21': { description: '', entries: '' },
  // Романтика
  'collection-23': { description: '', entries: '' },
  // По всему свету
  'dates-travel': { description: '', entries: '' },
  // Пробуем новое
  'dates-new': { description: '', entries: '' },
  // На свежем воздухе
  'dates-nature': { description: '', entries: '' },
  // Табу
  tabu: { description: '', entries: '' },
};
