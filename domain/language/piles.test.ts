/*
 * Checks that both functions shorten or break up only extreme texts, and return ordinary writing
 * in many scripts unchanged.
 */
import { withoutEndlessWords, withoutPiles } from './piles';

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
  // Lengths count UTF-16 units: the thumb takes 2 and each tone 2, so with ten tones left it is 2
  // + 10 × 2 = 22.
  expect(withoutPiles('👍🏻'.padEnd(1000, '🏻')).length).toBe(22);
});

test('a word without end gets blanks, and nothing that people write does', () => {
  for (const [unit, longest] of [
    ['بي', 1000],
    ['Та', 4000],
    ['To', 4000],
  ] as const) {
    // 100,000 letters in a row. A blank replaces a letter instead of being put between two, so the
    // length stays the same.
    const endless = `Ой ${unit.repeat(50_000)}`;
    const broken = withoutEndlessWords(endless);
    expect(broken).toHaveLength(endless.length);
    expect(broken.split(' ').every(({ length }) => length <= longest)).toBe(true);
    expect(withoutEndlessWords(broken)).toBe(broken);
  }
  // The address has 3,821 signs and the last word 3,002, both under the limit of 4,000.
  for (const text of [
    `https://a.example/?q=${'To'.repeat(1900)}`,
    '你好，'.repeat(5000),
    'Ура! '.repeat(5000),
    // People do write these. If they were cut, the sender's phone wouldn't recognise them as what it has sent.
    `Люблю${'❤️'.repeat(5000)}${'👩‍❤️‍👨'.repeat(5000)}`,
    `Д${'а'.repeat(3000)}!`,
  ]) {
    expect(withoutEndlessWords(text)).toBe(text);
  }
});
