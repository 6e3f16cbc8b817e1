/*
 * Checks that blank or missing parts of a wish leave no gap in the shared text, and that the
 * message's own text stays the bare heading.
 */
import { wish } from '@/features/space/wishes/testing/wish';
import { shareWish } from './sharePayloads';

test.each([
  [{ description: ' ' }, 'Желание: Выходные у моря'],
  [
    { description: 'В мае', link: 'https://example.com' },
    'Желание: Выходные у моря\n\nВ мае\n\nhttps://example.com',
  ],
])('a wish leaves with what it has', (fields, text) => {
  expect(shareWish(wish(fields))).toMatchObject({ text, message: { text: 'Желание: Выходные у моря' } });
});
