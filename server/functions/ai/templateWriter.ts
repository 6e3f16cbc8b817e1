import { catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import type { RecommendationTag } from '@/domain/catalogue/types';
import type { AiSourceSnippet } from '@/domain/records/ai';
import { type CardDraft, type CardOrder, suits } from './cardOrder';
import { adultCards, generalCards, recordCards, topicCards } from './cardTexts';
import { isGlad, isSmall, understoodWords, wordList } from './understoodTexts';

const MOST_ADULT = 3;
/** When the two have shared little, general cards fill a selection up to this number. */
const ENOUGH = 6;
const FEW = 3;
/** After so many other cards, the same text may come again with the name of another record in it. */
const REST = 40;

const LONGEST_FACT = 60;
const LONGEST_QUESTION = 90;

/**
 * Writes cards without an outside service: the names of what the two have shared go into texts that come with the
 * server.
 */
export function writeFromTemplates(order: CardOrder, random: () => number = Math.random): CardDraft[] {
  const chosen: Candidate[] = [];
  const choose = (candidates: Candidate[], most: number, earlier = order.earlier) => {
    const weighed = candidates
      .filter((candidate) => suits(candidate.card, order) && !isWornOut(candidate, earlier))
      .map((candidate) => ({ candidate, weight: random() + appeal(candidate.card, order) }))
      .sort((a, b) => b.weight - a.weight);
    for (const { candidate } of weighed) {
      if (chosen.length >= Math.min(most, order.count)) return;
      if (!chosen.some((other) => areAlike(other, candidate))) chosen.push(candidate);
    }
  };
  choose(forAdults, MOST_ADULT);
  choose(order.sources.flatMap(cardsAbout), order.count);
  choose(general, ENOUGH);
  // A pair that has had all general cards gets some of them again, out of the half that it saw longest ago.
  if (chosen.length < FEW) {
    const suitable = general.filter(({ card }) => suits(card, order));
    choose(general, ENOUGH, order.earlier.slice(-suitable.length / 2));
  }
  return chosen.map(({ card }) => card);
}

type Candidate = {
  card: CardDraft;
  /** The text without the name of the record that it is about. Two cards with the same `thought` are alike. */
  thought: string;
};

/**
 * A bonus for a card whose direction suits the two now. It is added to a random number from 0 to 1, and the cards with
 * the highest sums are chosen. So other directions remain possible.
 */
function appeal({ direction }: CardDraft, { interests }: CardOrder): number {
  const { primary, secondary } = interests.directionPolicy;
  if (direction === primary) return 0.5;
  return direction === secondary ? 0.25 : 0;
}

function isWornOut({ card, thought }: Candidate, earlier: string[]): boolean {
  const remembered = thought === card.prompt ? earlier : earlier.slice(-REST);
  return remembered.some((prompt) => prompt.includes(thought));
}

/** Whether two cards say the same or are about the same thing. Then only one of them goes into a selection. */
function areAlike(a: Candidate, b: Candidate): boolean {
  const [source] = a.card.sources;
  return a.thought === b.thought || (source !== undefined && source === b.card.sources[0]);
}

// --- Reading the cards that authors have written

type Template = Omit<CardDraft, 'sources'>;

function readCards(lines: string, { adult } = { adult: false }): Template[] {
  return lines
    .trim()
    .split('\n')
    .map((line) => {
      const [what = '', title = '', prompt = ''] = line.split(' | ');
      const [direction, kind, away] = what.split(' ');
      return {
        title,
        prompt,
        kind: kind === 'question' ? 'question' : 'activity',
        direction: direction as RecommendationTag,
        effort: kind === 'outing' || away ? 2 : 1,
        adult,
      };
    });
}

const aboutRecords = new Map(
  Object.entries(recordCards).map(([record, lines]) => [record, readCards(lines)] as const),
);
const aboutTopics = topicCards.map(({ words, cards }) => ({
  has: wordList(words),
  cards: readCards(cards),
}));
const isTopic = wordList(...topicCards.map(({ words }) => words));

const withoutSource = (card: Template): Candidate => ({
  card: { ...card, sources: [] },
  thought: card.prompt,
});
const general = readCards(generalCards).map(withoutSource);
const forAdults = readCards(adultCards, { adult: true }).map(withoutSource);

// --- Cards about what the two have shared

/** Whether somebody has surely written this message with pleasure. */
export const isGladMessage = (source: AiSourceSnippet): boolean =>
  source.id.startsWith('message:') && cardsAbout(source).length > 0;

function cardsAbout({ id, text }: AiSourceSnippet): Candidate[] {
  const record = id.slice(0, id.indexOf(':'));
  const { title, written } = read(record, text);
  const words = understoodWords(written, isTopic);
  // A message needs a glad word: who writes only "торт" may be sick of it. A wish or plan is glad by itself, but needs
  // a word that says what it is about: "Год" alone may be a year of mourning.
  const isMeant = record === 'message' ? isGlad : (word: string) => !isSmall(word);
  if (!words || (words.length > 0 && !words.some(isMeant))) return [];
  const sources = [id];
  const topics = aboutTopics
    .filter(({ has }) => words.some(has))
    .flatMap(({ cards }) => cards.map((card) => ({ card: { ...card, sources }, thought: card.prompt })));
  const fact = factIn(title, record === 'answer' ? LONGEST_QUESTION : LONGEST_FACT);
  if (!fact) return topics;
  const named = (aboutRecords.get(record) ?? []).map((card) => {
    const prompt = card.prompt.replace('{fact}', () => fact);
    return { card: { ...card, prompt, sources }, thought: longest(card.prompt.split('{fact}')) };
  });
  return [...named, ...topics];
}

const NAME = /^[^:\n]*: /;

/**
 * Divides the text of a source into the title of the record, or its question, and what the two have written themselves.
 */
function read(record: string, text: string): { title: string; written: string } {
  if (record === 'message') return { title: '', written: text.replace(NAME, '') };
  const [title = '', ...others] = text.split('\n');
  const isOurs = catalogueMaterials.some((material) => title === material.title || title === material.prompt);
  // Two lines are an answer of each partner, with their name before it. With more lines, nobody can tell which of them
  // begin with a name, so nothing is cut off.
  const answers = record === 'answer' && others.length === 2;
  const written = answers ? others.map((line) => line.replace(NAME, '')) : others;
  return { title, written: [isOurs ? '' : title, ...written].join('\n') };
}

const longest = (texts: string[]): string => texts.reduce((a, b) => (b.length > a.length ? b : a));

/** The title in the form in which it can stand between « and ». Nothing if it is too short or too long for a card. */
function factIn(title: string, most: number): string | undefined {
  const fact = title.replaceAll('«', '„').replaceAll('»', '“').replace(/\.$/, '').trim();
  return fact.length >= 3 && fact.length <= most ? fact : undefined;
}
