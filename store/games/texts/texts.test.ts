/*
 * Holds the texts of the games to the counts, lengths and uniqueness that the tests below demand.
 * Words and questions are read straight from their constants, while the cards go through
 * `wishDeck`, so the splitting of card lines into ids, questions, tasks and points is tested along
 * with the wording. Checks for repeats and lengths collect the offending texts and expect an empty
 * list, so that a failure prints them.
 */
import { readLines } from '@/domain/catalogue/entries';
import { wishDeck } from '@/store/games/wishDecks';
import { aliasWordSets } from './aliasWords';
import {
  authorQuestions,
  choiceQuestions,
  conversationQuestions,
  dareCards,
  intimateQuestions,
  truthCards,
} from './questions';
import { tabooJokers } from './taboo';

/**
 * Keeps the second and later copies: of "a, b, a" the last "a" comes back, as `indexOf` finds 0
 * for index 2.
 */
const repeated = (texts: readonly string[]) => texts.filter((text, index) => texts.indexOf(text) !== index);
/**
 * Both bounds are allowed lengths.
 */
const lengthOutside = (texts: readonly string[], least: number, most: number) =>
  texts.filter((text) => text.length < least || text.length > most);

test('a hundred sets of ten words, and no word twice', () => {
  expect(aliasWordSets).toHaveLength(100);
  expect(aliasWordSets.filter((set) => set.length !== 10)).toEqual([]);
  const words = aliasWordSets.flat();
  // In lower case, so that a capital letter can't hide a repeated word.
  expect(repeated(words.map((word) => word.toLowerCase()))).toEqual([]);
  expect(lengthOutside(words, 3, 16)).toEqual([]);
});

test('the cards of "Искушение" ask, set a task and pay as the deck was balanced', () => {
  const { cards = [] } = wishDeck('wish-cards-dark-1') ?? {};
  const numbers = Array.from({ length: 52 }, (_, index) => `G1-${String(index + 1).padStart(2, '0')}`);
  expect(cards.map(({ id }) => id)).toEqual([...numbers, 'G1-JOKER-M', 'G1-JOKER-F']);

  const numbered = cards.filter(({ joker }) => !joker);
  expect(numbered.filter(({ questions, task }) => questions?.length !== 2 || !task)).toEqual([]);
  expect(cards.filter(({ joker }) => joker)).toEqual([
    expect.objectContaining({ questions: [], points: null }),
    expect.objectContaining({ questions: [], points: null }),
  ]);
  // Questions and tasks share one pool, jokers included, so a question can't reappear as a task
  // either.
  expect(repeated(cards.flatMap(({ questions = [], task }) => [...questions, task]))).toEqual([]);

  // The counts add up to 51. With the one card without points that makes all 52, so no other value
  // can occur.
  const count = (value: number | null) => numbered.filter(({ points }) => points === value).length;
  expect([5, 6, 7, 8, 9, 10, 12, 15].map(count)).toEqual([3, 3, 2, 8, 4, 12, 9, 10]);
  expect(numbered.filter(({ points }) => points === null).map(({ id }) => id)).toEqual(['G1-20']);
});

test('"Табу" has two jokers, and of its numbered cards only 7♠ has no scene', () => {
  const { cards = [] } = wishDeck('wish-cards-dark-2') ?? {};
  expect(readLines(tabooJokers).map(([id]) => id)).toEqual(['JOKER-M', 'JOKER-F']);
  expect(cards).toHaveLength(54);
  expect(cards.filter(({ playable }) => !playable)).toEqual([
    expect.objectContaining({ id: 'G2-21', rank: '7', suit: '♠', color: 'black' }),
  ]);
  expect(cards.filter(({ playable, task }) => playable && !task)).toEqual([]);
});

test('the question games have as many questions as they ask', () => {
  expect(conversationQuestions).toHaveLength(10);
  expect(lengthOutside(conversationQuestions, 48, 71)).toEqual([]);
  expect(authorQuestions).toHaveLength(4);
  expect(choiceQuestions.map(({ options }) => new Set(options).size)).toEqual([4, 4, 4, 4]);
  expect(intimateQuestions).toHaveLength(3);
  expect(truthCards).toHaveLength(8);
  expect(dareCards).toHaveLength(8);
  expect(lengthOutside(dareCards, 80, 101)).toEqual([]);
});
