/*
 * Checks the list of wagers as data: ids, order, share of easy ones, unique texts and text
 * lengths.
 */
import { gameWagers, wagerCategories } from './wagers';

test('every category has as many wagers as the others, and no text comes twice', () => {
  // Gives '001' to '024'. The ids must come in this order within a category, and the categories in
  // the order of `wagerCategories`.
  const numbers = Array.from({ length: 24 }, (_, index) => String(index + 1).padStart(3, '0'));
  expect(gameWagers.map(({ id }) => id)).toEqual(
    wagerCategories.flatMap(({ id }) => numbers.map((number) => `wager-${id}-${number}`)),
  );
  // Counted in the order of `wagerCategories`, so the second category has 16 easy wagers of its
  // 24.
  const easy = gameWagers.filter(({ difficulty }) => difficulty === 'easy');
  expect(wagerCategories.map(({ id }) => easy.filter(({ category }) => category === id).length)).toEqual([
    13, 16, 12, 12, 12,
  ]);
  expect(new Set(gameWagers.map(({ text }) => text)).size).toBe(gameWagers.length);
  // Lengths of exactly 44 and 133 pass. Comparing with an empty list makes a failure print the
  // wagers concerned.
  expect(gameWagers.filter(({ text }) => text.length < 44 || text.length > 133)).toEqual([]);
});
