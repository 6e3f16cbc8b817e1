/*
 * Checks how the words of a question and the tier of its game choose a category. Several texts
 * match more than one group of stems, so they pin down the order in which the groups are tried.
 */
import { inferQuestionCategory, isQuestionCategory } from './questionCategories';

// The first two texts both contain "желан" and then "границ", but the line break in the second
// keeps `.` from joining them. "границ" alone then gives 'values', which is tried before 'plans'.
test.each([
  ['Какое ЖЕЛАНИЕ проверяет твои границы?', 'sex'],
  ['Какое желание загадаешь?\nА границы?', 'values'],
  ['Опиши наш поцелуй смешно', 'flirt'],
  ['Что смешного в твоей заботе?', 'humor'],
  ['Твой идеальный выходной день', 'habits'],
  ['Кто мы?', 'us'],
])('%s', (text, category) => {
  expect(inferQuestionCategory(text)).toBe(category);
});

test('the tier of a game outweighs all but the boldest words', () => {
  const text = 'Что попробуем?';
  expect([undefined, 'classic', 'spicy'].map((tier) => inferQuestionCategory(text, tier as 'spicy'))).toEqual(
    ['plans', 'plans', 'sex'],
  );
  // "поцелу" is tested before the tier, so even 'extreme' leaves this at 'flirt'.
  expect(inferQuestionCategory('Где поцелуемся?', 'extreme')).toBe('flirt');
  expect([isQuestionCategory('us'), isQuestionCategory('constructor')]).toEqual([true, false]);
});
