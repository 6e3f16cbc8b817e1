/*
 * Gathers the single questions that a pair can be asked and brings them into one shape,
 * `PoolQuestion`. `questionPool` joins AI cards, catalogue materials and the pair's own games in
 * this order, then removes repeats, so the order decides which copy survives. `questionCounts`
 * counts that same result, and so agrees with what the pool shows. The draft keys at the end are
 * plain strings that depend only on their arguments.
 */
import { personOptions } from '@/domain/activities/answers';
import { authoredIsAdult, materialAudienceAllows } from '@/domain/activities/catalogueDisplay';
import {
  inferQuestionCategory,
  isQuestionCategory,
  type PoolQuestion,
  questionCategories,
} from '@/domain/activities/questionCategories';
import { type AiCardRules, aiBrowseQuestion, aiVisibleCards } from '@/domain/ai/aiCards';
import {
  catalogueMaterial,
  catalogueMaterials,
  materialCards,
  materialQuestionCategory,
} from '@/domain/catalogue/liveCatalogue';
import type { IndexedMaterial, MaterialCard, QuestionCategoryId } from '@/domain/catalogue/types';
import { countedNoun } from '@/domain/language/countedNoun';
import type { CustomGame } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';

type OwnGames = { customGames: readonly CustomGame[]; gender?: string | null };

/** A pair's state, or only its own games: then the pool lacks the questions that the server has made for the pair. */
export type QuestionSource = OwnGames | (OwnGames & AiCardRules & Pick<PairState, 'aiCards'>);

/** The question that a catalogue activity asks; nothing for dates and for activities of several steps. */
export function catalogueQuestion(id: string): PoolQuestion | undefined {
  const material = catalogueMaterial(id);
  return material && materialQuestion(material);
}

/**
 * Takes the material's first card as the question. The fields after the spread override the card's
 * own, so category and interaction come from the material.
 */
function materialQuestion(material: IndexedMaterial): PoolQuestion | undefined {
  if (material.date || material.format === 'scenario') return undefined;
  const { id, interaction, saveAnswerAsWish } = material;
  return {
    ...(materialCards(material)[0] as MaterialCard),
    category: materialQuestionCategory(material),
    sourceGameId: id,
    interaction,
    saveAnswerAsWish,
  };
}

/** All single questions that there are for a pair. Of two with the same text and options, only the first stays. */
export function questionPool(source: QuestionSource): PoolQuestion[] {
  // A source with only the pair's own games has no `aiCards`, and without AI preferences the cards
  // are left out too.
  const made = 'aiCards' in source && source.aiPreferences ? aiVisibleCards(source) : [];
  const listed = catalogueMaterials.filter((material) => materialAudienceAllows(material, source.gender));
  const questions = [
    ...made.map(aiBrowseQuestion),
    ...listed.flatMap((material) => materialQuestion(material) ?? []),
    ...source.customGames.flatMap(gameQuestions),
  ];
  const asked = new Set<string>();
  return questions.filter(({ prompt, options }) => {
    // The id isn't part of the key, so the same question from two sources counts as a repeat. The
    // same options in another order make a different question.
    const key = JSON.stringify([prompt, options]);
    if (asked.has(key)) return false;
    asked.add(key);
    return true;
  });
}

/**
 * Ids hold the position in the game, as in `own:0`, so moving or removing a question changes the
 * ids of those after it.
 */
function gameQuestions(game: CustomGame): PoolQuestion[] {
  if (game.catalogKind === 'scenario' || game.kind === 'challenges') return [];
  return game.questions.map((text, index) => {
    const question = {
      id: `${game.id}:${index}`,
      sourceGameId: game.id,
      category: writtenCategory(game, text),
    };
    if (game.kind === 'choices') {
      // "Tea or coffee? | Tea | Coffee" gives the prompt and two options. The first part is always
      // the prompt, even when no options follow.
      const [prompt = '', ...options] = text.split('|').map((part) => part.trim());
      return { ...question, prompt, options };
    }
    if (game.kind === 'person') {
      return { ...question, prompt: text, options: [...personOptions], answerFormat: 'person' };
    }
    return { ...question, prompt: text };
  });
}

/**
 * The order matters: a text that itself reads as flirt or sex keeps that guess, even in an adult
 * game. Any other text in an adult game becomes 'sex', so it can't land in a milder category. Only
 * then does the category chosen for the game apply, with the guess as the last resort.
 */
function writtenCategory(game: CustomGame, text: string): QuestionCategoryId {
  const guess = inferQuestionCategory(text, game.tier);
  if (guess === 'flirt' || guess === 'sex') return guess;
  if (authoredIsAdult(game)) return 'sex';
  return isQuestionCategory(game.questionCategory) ? game.questionCategory : guess;
}

export function questionCounts(source: QuestionSource): Record<QuestionCategoryId, number> {
  // Each category starts at 0, so those without questions still appear and the increment below has
  // a number to add to.
  const counts = Object.fromEntries(questionCategories.map(({ id }) => [id, 0])) as Record<
    QuestionCategoryId,
    number
  >;
  for (const { category } of questionPool(source)) counts[category] += 1;
  return counts;
}

/**
 * Russian nouns take one of three forms by number: 1 вопрос, 4 вопроса, 12 вопросов.
 */
export const questionCountLabel = (count: number): string =>
  `${count} ${countedNoun(count, 'вопрос', 'вопроса', 'вопросов')}`;

/** The key under which a device keeps an unfinished answer. A question with another wording has another key. */
export const questionDraftKey = ({
  id,
  prompt,
  options = [],
}: Pick<MaterialCard, 'id' | 'prompt' | 'options'>): string => JSON.stringify([id, prompt, options]);

/**
 * Holds no wording, so a reworded card keeps its key. The prefix keeps it apart from
 * `questionDraftKey`, whose keys begin with a bracket.
 */
export const sessionDraftKey = (sessionId: string, cardId: string): string =>
  `session:${sessionId}:${cardId}`;
