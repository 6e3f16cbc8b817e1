import {
  catalogueCategories,
  catalogueCategory,
  catalogueCollection,
  collectionMaterials,
} from '@/domain/catalogue/liveCatalogue';
import { saidOnce } from '@/domain/catalogue/saidOnce';
import type { CatalogueMaterial, IndexedMaterial } from '@/domain/catalogue/types';
import { countedNoun } from '@/domain/language/countedNoun';
import type { CustomGame } from '@/domain/records/games';

const HOUR = 60;
const DAY = 24 * HOUR;

/**
 * How long something takes: "90 мин", from two hours on "2,5 ч", from a day on "2 дн.". A range whose maximum is below
 * a day is told in minutes alone, such as "60–180 мин".
 */
export function activityDuration(minimum: number, maximum = minimum): string {
  if (minimum === maximum) {
    if (minimum >= DAY) return `${inUnits(minimum, DAY)} дн.`;
    return minimum >= 2 * HOUR ? `${inUnits(minimum, HOUR)} ч` : `${minimum} мин`;
  }
  if (maximum < DAY) return `${minimum}–${maximum} мин`;
  if (minimum >= DAY) return `${inUnits(minimum, DAY)}–${inUnits(maximum, DAY)} дн.`;
  return `${activityDuration(minimum)} – ${activityDuration(maximum)}`;
}

/** With one decimal at most. */
function inUnits(minutes: number, unit: number): string {
  return String(Math.round((minutes * 10) / unit) / 10).replace('.', ',');
}

export const materialCountLabel = (count: number): string =>
  `${count} ${countedNoun(count, 'материал', 'материала', 'материалов')}`;

/** The line under a collection's title. Only dates, which have a photo as their cover, tell their duration. */
export function collectionSummary(collectionId: string): {
  count: number;
  duration?: string;
  formatLabel?: string;
} {
  const materials = collectionMaterials(collectionId);
  const collection = catalogueCollection(collectionId);
  const minutes = materials.flatMap((material) => material.minutes || []);
  return {
    // As the deck shows them: materials with the same text are one card.
    count: saidOnce(materials, ({ id }) => id).length,
    duration:
      collection?.cover.photo && minutes.length
        ? activityDuration(Math.min(...minutes), Math.max(...minutes))
        : undefined,
    formatLabel: collection?.formatLabel,
  };
}

/** The steps of a date as a numbered list to read, and as a text to listen to. The prompt joins them by arrows. */
export function dateGuide({ title, prompt }: Pick<IndexedMaterial, 'title' | 'prompt'>) {
  const steps = prompt
    .split('→')
    .map((step) => step.trim())
    .filter(Boolean);
  return {
    title,
    description: steps.length > 1 ? steps.map((step, i) => `${i + 1}. ${step}`).join('\n\n') : prompt,
    narration: `${title}. ${prompt.replaceAll('→', '. ')}`,
  };
}

/** Some questions are meant for one gender. Nobody else gets them, a reader of unknown gender included. */
export function materialAudienceAllows(
  material: Pick<CatalogueMaterial, 'respondentGender'> | null | undefined,
  gender: string | null | undefined,
): boolean {
  return !material?.respondentGender || material.respondentGender === gender;
}

type WrittenGame = Pick<CustomGame, 'title' | 'description' | 'questions' | 'tier' | 'questionCategory'>;

const marksAdult = ({ tier, questionCategory }: WrittenGame) =>
  (tier ?? 'classic') !== 'classic' || questionCategory === 'sex' || questionCategory === 'flirt';

/** The category where a game that the pair wrote itself belongs, by what it says. */
export function authoredCategory(game: WrittenGame): string {
  const text = [game.title, game.description ?? '', ...game.questions].join(' ').toLowerCase();
  const speaksOf = (category: { authoredKeywords: string[] }) =>
    category.authoredKeywords.some((keyword) => text.includes(keyword));

  const adult = catalogueCategories.find((category) => category.adult);
  if (adult && (marksAdult(game) || speaksOf(adult))) return adult.id;

  const found =
    catalogueCategories
      .filter((category) => !category.adult)
      .sort((a, b) => b.authoredPriority - a.authoredPriority)
      .find(speaksOf) ??
    catalogueCategories.find((category) => category.authoredDefault) ??
    catalogueCategories[0];
  return found?.id ?? '';
}

export function authoredIsAdult(game: WrittenGame): boolean {
  return marksAdult(game) || catalogueCategory(authoredCategory(game))?.adult === true;
}
