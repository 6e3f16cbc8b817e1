/*
 * Holds the fixed list of question categories and guesses one for a question from its words. The
 * guess tries bold stems, then flirt stems, then the tier of the game, and at last the milder
 * groups, with 'us' when nothing matches. That order is the rule to keep, since one text can match
 * several groups.
 */
import type { CatalogueMaterial, MaterialCard, QuestionCategoryId } from '@/domain/catalogue/types';
import type { CustomGame } from '@/domain/records/games';

export type QuestionCategory = {
  id: QuestionCategoryId;
  title: string;
  /** A glyph of the icon font. */
  icon: string;
  adult: boolean;
};

export type PoolQuestion = MaterialCard &
  Pick<CatalogueMaterial, 'interaction' | 'saveAnswerAsWish'> & {
    category: QuestionCategoryId;
    /** The material, AI card or game that it belongs to. */
    sourceGameId: string;
  };

export const questionCategories: readonly QuestionCategory[] = [
  { id: 'habits', title: 'Вкусы и привычки', icon: 'coffee', adult: false },
  { id: 'us', title: 'Про нас', icon: 'users', adult: false },
  { id: 'care', title: 'Забота', icon: 'sun', adult: false },
  { id: 'plans', title: 'Мечты и планы', icon: 'compass', adult: false },
  { id: 'values', title: 'Ценности', icon: 'shield', adult: false },
  { id: 'humor', title: 'Юмор', icon: 'smile', adult: false },
  { id: 'flirt', title: 'Флирт 18+', icon: 'heart', adult: true },
  { id: 'sex', title: 'Секс 18+', icon: 'zap', adult: true },
];

export const questionCategory = (id?: string | null): QuestionCategory | undefined =>
  questionCategories.find((category) => category.id === id);

/**
 * Compares with the listed ids instead of looking up a key, so an inherited name such as
 * 'constructor' is refused.
 */
export const isQuestionCategory = (value: unknown): value is QuestionCategoryId =>
  questionCategories.some(({ id }) => id === value);

/**
 * The last stem needs "желан" first and "границ" at most 99 characters later on the same line, as
 * `.` doesn't match a line break.
 */
const boldStems = /секс|фантази|интим|возбужд|эроти|оргазм|желан.{0,99}границ/;
const flirtStems = /флирт|поцелу|привлека|притягива|прикоснов/;
/** The first that matches decides. */
const otherStems: readonly [RegExp, QuestionCategoryId][] = [
  [/смеш|нелеп|суперспособ|саундтрек|абсурд/, 'humor'],
  [/помо|поддерж|объя|забот|вниман|сил|выслуш|совет/, 'care'],
  [/свобод|границ|приоритет|взгляд|мнени|честн|иначе|слуша/, 'values'],
  [/мечт|будущ|желан|план|попроб|нов.{0,99}занят/, 'plans'],
  [/вкус|завтрак|привыч|кофе|чемодан|идеальн.{0,99}день/, 'habits'],
];

/** A guess from the words of a question that the pair wrote itself. */
export function inferQuestionCategory(text: string, tier?: CustomGame['tier'] | null): QuestionCategoryId {
  // The stems are in lower case and their patterns heed case.
  const words = text.toLowerCase();
  if (boldStems.test(words)) return 'sex';
  if (flirtStems.test(words)) return 'flirt';
  // No tier and 'classic' both leave the choice to the milder words below.
  if (tier && tier !== 'classic') return 'sex';
  // "Мечтаю о твоём совете" gives 'care', not 'plans', because "совет" is tried before "мечт".
  return otherStems.find(([stems]) => stems.test(words))?.[1] ?? 'us';
}
