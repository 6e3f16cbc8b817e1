/*
 * Builds the two decks once, when the module loads, from lines of text and, for the numbered cards
 * of the second deck, from the prompts of the catalogue. Both end up as the same `WishCard` shape,
 * told apart by `part` and by the prefix of their ids. The lookups at the end work on the finished
 * list, and an unknown id gives `undefined` or an empty list instead of throwing.
 */
import { authoredCatalogue } from '@/domain/catalogue/data';
import { readLines } from '@/domain/catalogue/entries';
import type { WishCard } from '@/domain/records/games';
import { tabooJokers, tabooRules } from './texts/taboo';
import { temptationCards, temptationRules } from './texts/temptation';

export type WishDeckId = 'wish-cards-dark-1' | 'wish-cards-dark-2';

/** All that a game with wish cards is played with. Each game keeps copies of the cards and of the rules. */
export type WishDeck = {
  id: WishDeckId;
  /** Each line is a paragraph. */
  rules: string;
  cards: readonly WishCard[];
};

/**
 * The last text is the task and those before it are questions, so a joker's single text leaves no
 * questions. "01 5" becomes G1-01 with 5 points; "20" has no second part, so its points are null.
 */
function temptationCard([head = '', ...texts]: string[]): WishCard {
  const [number, points] = head.split(' ');
  const card: WishCard = {
    id: `G1-${number}`,
    part: 1,
    questions: texts.slice(0, -1),
    task: texts.at(-1) ?? '',
    points: points ? Number(points) : null,
    playable: true,
  };
  return number?.startsWith('JOKER') ? { ...card, joker: true } : card;
}

const ranks = ['Т', 'К', 'Д', 'В', '10', '9', '8', '7', '6', '5', '4', '3', '2'];
const suits = [
  { suit: '♥', color: 'red' },
  { suit: '♠', color: 'black' },
  { suit: '♦', color: 'red' },
  { suit: '♣', color: 'black' },
] as const;

const scenes = new Map(authoredCatalogue.materials.map(({ id, prompt }) => [id, prompt]));

/** The cards are numbered suit by suit, from "G2-01" to "G2-52". Only 7♠ has no scene, and so is never played. */
const tabooCards = suits.flatMap(({ suit, color }, row) =>
  ranks.map((rank, column): WishCard => {
    // 7♠ is in row 1, column 7: 1 * 13 + 7 + 1 = 21, so "G2-21". Reordering `ranks` or `suits`
    // would give the cards other ids, and with them other scenes.
    const id = `G2-${String(row * ranks.length + column + 1).padStart(2, '0')}`;
    const task = scenes.get(`tabu-${id}`);
    return {
      id,
      part: 2,
      questions: [],
      task: task ?? '',
      points: null,
      playable: task !== undefined,
      color,
      rank,
      suit,
    };
  }),
);

const tabooJokerCards = readLines(tabooJokers).map(
  ([name, task = '']): WishCard => ({
    id: `G2-${name}`,
    part: 2,
    questions: [],
    task,
    points: null,
    playable: true,
    joker: true,
  }),
);

export const wishDecks: readonly WishDeck[] = [
  {
    id: 'wish-cards-dark-1',
    rules: temptationRules.trim(),
    cards: readLines(temptationCards).map(temptationCard),
  },
  {
    id: 'wish-cards-dark-2',
    rules: tabooRules.trim(),
    cards: [...tabooCards, ...tabooJokerCards],
  },
];

export const wishDeck = (id: string): WishDeck | undefined => wishDecks.find((deck) => deck.id === id);

export const isWishGameId = (id: string): id is WishDeckId => wishDeck(id) !== undefined;

export const playableWishCards = (id: WishDeckId): WishCard[] =>
  (wishDeck(id)?.cards ?? []).filter(({ playable }) => playable);
