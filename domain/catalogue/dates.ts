/*
 * Turns the written dates into catalogue materials, all of them marked `date: true`. `datesOf`
 * picks the sources of one collection and hands each entry to the builder for its form. Long
 * articles and dates in three steps become scenarios with cards, while ideas and taboo scenes
 * become plain texts. The builders keep no state, so a collection's dates depend only on the
 * texts.
 */
import { agreementOptions } from './agreement';
import { readLines } from './entries';
import { type ArticleDate, articleDates } from './texts/articleDates';
import { dateIdeas, longerDateIdeas } from './texts/dateIdeas';
import { dateAnswerTexts, threeSteps } from './texts/sharedSteps';
import { tabooScenes } from './texts/tabooScenes';
import { threeStepDates } from './texts/threeStepDates';
import type { CatalogueMaterial, MaterialCard, PhotoKey } from './types';

/**
 * Takes off a single full stop at the end; question and exclamation marks stay.
 */
const withoutStop = (sentence: string) => sentence.replace(/\.$/, '');

const lowerFirst = (text: string) => text.charAt(0).toLowerCase() + text.slice(1);

/** The actions as one text, such as "Сделайте это → потом то → и ещё вот это." */
function stepChain(actions: string[]): string {
  // Only the first action keeps its capital letter. "Зажгите свечу." and "Включите музыку." become
  // "Зажгите свечу → включите музыку."
  return `${actions.map((action, index) => withoutStop(index ? lowerFirst(action) : action)).join(' → ')}.`;
}

function articleDate(date: ArticleDate): CatalogueMaterial {
  const { id, steps, extra, cover } = date;
  // Card ids are built from the position, starting at 1. Moving or inserting a step gives existing
  // ids to other texts.
  const cards = steps.map((step, index): MaterialCard => {
    // A step that names no answer gets the closing words for 'text'. They are added only when the
    // step has no card text of its own.
    const closing = dateAnswerTexts[step.answer ?? 'text'];
    const card: MaterialCard = {
      id: `${id}-step-${index + 1}`,
      prompt: step.card ?? (closing ? `${step.action} ${closing}` : step.action),
    };
    // Set only if the step names an answer, so the default used for the closing words doesn't show
    // up on the card.
    if (step.answer) card.answerFormat = step.answer;
    return card;
  });
  // The extra card follows the steps and has an id without a number, so adding a step doesn't
  // change it.
  if (extra?.kind === 'photo') {
    cards.push({ id: `${id}-photo`, prompt: extra.prompt, answerFormat: 'photo', optionalMedia: true });
  }
  if (extra?.kind === 'confirm') {
    cards.push({ id: `${id}-confirm`, prompt: extra.prompt, options: agreementOptions, agreement: true });
  }
  const material: CatalogueMaterial = {
    id,
    title: date.title,
    prompt: stepChain(steps.map((step) => step.action)),
    format: 'scenario',
    adult: false,
    date: true,
    minutes: date.minutes,
    previewDescription: date.preview,
    agreement: extra?.kind === 'confirm',
    surprise: date.surprise === true,
    article: {
      cover,
      intro: date.intro,
      preparation: date.preparation,
      steps: steps.map(({ title, action, explanation }, index) => ({
        title,
        action,
        explanation,
        ...(date.illustrated && index === 0 ? { image: cover } : {}),
      })),
    },
    cards,
  };
  // The field is left out, not set to false, when the date doesn't ask for it.
  if (date.delayedReveal) material.delayedReveal = true;
  if (date.selectionProfile) material.selectionProfile = date.selectionProfile;
  return material;
}

/**
 * The first cell holds the id, the minutes and the cover, parted by single spaces. After the title
 * and the prompt come the actions of the three steps, so `rest[3]` is the preview; if it is
 * missing or empty, the prompt is used.
 */
function threeStepDate([head = '', title = '', prompt = '', ...rest]: string[]): CatalogueMaterial {
  const [id = '', minutes, cover] = head.split(' ');
  return {
    id,
    title,
    prompt,
    format: 'scenario',
    adult: false,
    date: true,
    minutes: Number(minutes),
    previewDescription: rest[3] || prompt,
    article: {
      cover: cover as PhotoKey,
      intro: prompt,
      preparation: [],
      steps: threeSteps.map((step, index) => ({ ...step, action: rest[index] ?? '' })),
    },
    cards: [{ id: `${id}-legacy`, prompt }],
  };
}

function dateIdea([id = '', title = '', prompt = '']: string[]): CatalogueMaterial {
  return { id, title, prompt, format: 'text', adult: false, date: true, previewDescription: prompt };
}

function longerIdea(collectionId: string): CatalogueMaterial[] {
  // Most builders take lines, but here a collection has at most one idea, and the list is empty
  // when there is none.
  const idea = longerDateIdeas[collectionId];
  if (!idea) return [];
  const { preview, ...texts } = idea;
  const material: CatalogueMaterial = { ...texts, format: 'text', adult: false, date: true };
  if (preview !== undefined) material.previewDescription = preview;
  return [material];
}

function tabooScene([id = '', prompt = '', title = '', preview = '']: string[]): CatalogueMaterial {
  // Finds the first sentence: the shortest beginning that ends in a stop followed by a space or
  // the end of the text. "Погаси свет. Жди." gives "Погаси свет." and the title "Погаси свет". In
  // "Что?! Да." the "?" alone doesn't count because "!" follows. A prompt without a stop is taken
  // whole.
  const opening = prompt.match(/^.*?[.!?…](?=\s|$)/u)?.[0] ?? prompt;
  return {
    id,
    title: title || withoutStop(opening),
    prompt,
    format: 'text',
    adult: true,
    date: true,
    questionCategory: 'sex',
    previewDescription: preview || opening,
  };
}

/** All dates of a collection, in the order in which it shows them. */
export function datesOf(collectionId: string): CatalogueMaterial[] {
  // This collection has a source of its own, and the others aren't looked at for it.
  if (collectionId === 'tabu') return readLines(tabooScenes).map(tabooScene);
  // A collection that none of the sources knows gets an empty list, so the caller may ask for
  // every id.
  return [
    ...(articleDates[collectionId] ?? []).map(articleDate),
    ...readLines(threeStepDates[collectionId] ?? '').map(threeStepDate),
    ...readLines(dateIdeas[collectionId] ?? '').map(dateIdea),
    ...longerIdea(collectionId),
  ];
}
