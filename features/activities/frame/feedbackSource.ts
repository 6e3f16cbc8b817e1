import { fieldsOf } from '@/domain/base/shapes';
import type { CatalogueMaterial } from '@/domain/catalogue/types';
import type { FavoriteActivity } from '@/domain/records/preferences';

export const feedbackScreens = ['activity', 'question', 'date', 'game', 'scenario'] as const;

export type FeedbackScreen = (typeof feedbackScreens)[number];

export const feedbackScreenLabels: Record<FeedbackScreen, string> = {
  activity: 'Активность',
  question: 'Вопрос',
  date: 'Свидание',
  game: 'Игра',
  scenario: 'Практика',
};

export type FeedbackSource = { screen?: FeedbackScreen; materialId?: string };

/** Where a feedback comment was written. Unknown names of screens and ids with unusual characters are left out. */
export function feedbackSource(source: unknown): FeedbackSource {
  const { screen, materialId } = fieldsOf(source);
  const known = feedbackScreens.find((name) => name === screen);
  const plain = typeof materialId === 'string' && /^[\w:-]{1,160}$/.test(materialId);
  return { ...(known && { screen: known }), ...(plain && { materialId }) };
}

/** `material` is what the catalogue has under the id of `favorite`, if anything. */
export function feedbackScreenOf(
  isDate: boolean,
  favorite?: FavoriteActivity | null,
  material?: Pick<CatalogueMaterial, 'format'>,
): FeedbackScreen {
  if (isDate) return 'date';
  if (material) return material.format === 'scenario' ? 'scenario' : 'question';
  return favorite?.kind === 'game' ? 'game' : 'activity';
}
