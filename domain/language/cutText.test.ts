import { cutText } from './cutText';

test('a text is never cut in the middle of an emoji', () => {
  expect(cutText('Да 🔥', 5)).toBe('Да 🔥');
  expect(cutText('Да 🔥', 4)).toBe('Да ');
  // A text that others send may already contain halves of emoji.
  expect(cutText('\ud83d\ud83d\ud83d\ude00', 3)).toBe('');
});
