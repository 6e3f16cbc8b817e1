import { withoutPiles } from './piles';

test.each([
  'Ёжик, йод и а́збука',
  'Tiếng Việt'.normalize('NFD'),
  'בְּרֵאשִׁ֖ית',
  'हिन्दी क्ष्म्य',
  'ཧྐྵྨླྺྼྻྂ',
  '🏴󠁧󠁢󠁥󠁮󠁧󠁿 👩🏽‍❤️‍💋‍👨🏿 1️⃣',
])('a language is no pile: %s', (text) => {
  expect(withoutPiles(text)).toBe(text);
});

test('a letter keeps a few of its thousand accents', () => {
  expect(withoutPiles(`Приве${'\u0301'.repeat(1000)}т`)).toBe(`Приве${'\u0301'.repeat(10)}т`);
  expect(withoutPiles('👍🏻'.padEnd(1000, '🏻')).length).toBe(22);
});
