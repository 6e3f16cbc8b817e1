/*
 * Supplies the texts, photo, link preview and ids that the makers of test actions put into their
 * payloads. Choices go through the `draw` of the given chances, and where nothing can be drawn the
 * texts and the date id fall back to an empty string.
 */
import type { LinkPreview } from '@/domain/base/common';
import { catalogueMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import type { Chances } from '@/store/testing/chances';

/** Texts and choices for the actions that the tests make up. */

const titles = [
  'Привет',
  'Купим билеты на концерт?',
  'Посмотри https://example.com/sofa и www.example.org/tea.',
  'Ужин дома 🕯️',
  'Да',
];

export const title = ({ draw }: Chances): string => draw.one(titles) ?? '';
/**
 * Unlike `title`, this can also give an empty text or a single space.
 */
export const text = ({ draw }: Chances): string => draw.one([...titles, '', ' ']) ?? '';
export const photo = 'brenta-file:remote/a.jpg';

export const preview = (url: string): LinkPreview => ({
  url,
  title: 'Диван',
  description: 'Мягкий',
  imageUri: photo,
  preview: 'ready',
});

export const person = ({ state }: Chances) => ({ person: state.activePerson });

/**
 * Picked once, when the module loads; adult dates are left out.
 */
const dates = catalogueMaterials.filter((material) => material.date && !materialAdult(material)).slice(0, 5);

/** The id of a date from the catalogue. */
export const date = ({ draw }: Chances): string => draw.one(dates)?.id ?? '';

export const idOf = ({ draw }: Chances, items: readonly { id: string }[]): string | undefined =>
  draw.one(items)?.id;
