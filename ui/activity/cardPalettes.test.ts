/*
 * Checks how a card's colour, its ink and its category label are derived, mostly at the edges:
 * wrapped indexes, unknown categories and repeated suffixes.
 */
import { activityCardColor, activityCardInk, stackCategoryLabel } from './cardPalettes';

// Index 5 wraps to 1 and −1 takes the last colour. "constructor" falls back to `attention` because
// inherited keys don't count.
test.each([
  [5, 'Флиртуем', '#873E54'],
  [-1, 'dates', '#E9DBC8'],
  [0, 'games', '#AD8394'],
  [0, 'constructor', '#AD8394'],
  [2, undefined, '#B9AECF'],
])('card %d of %s is %s', (index, category, colour) => {
  expect(activityCardColor(index, category)).toBe(colour);
});

// Their luminances are about 0.273 and 0.117, either side of the 0.27 limit.
test('dark ink stands on light cards only', () => {
  expect(activityCardInk('#AD8394')).toMatchObject({ light: true, ink: '#30202B' });
  expect(activityCardInk('#8A5147')).toMatchObject({ light: false, ink: '#F3E2D5' });
});

test.each([
  ['Горячее 18+', 'Горячее · 18+'],
  ['Горячее · 18+', 'Горячее · 18+'],
  ['Узнать лучше', 'Узнать друг друга лучше'],
  ['На каждый день', 'Шаг к близости'],
  ['Флиртуем', 'Флиртуем'],
])('%s is shown as %s', (label, shown) => {
  expect(stackCategoryLabel(label)).toBe(shown);
});
