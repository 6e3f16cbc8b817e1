/*
 * Pins the text measuring to exact sizes. The sample letter counts as one font size wide, so each
 * expected line count and height can be worked out by hand.
 */
import { stackTextMetrics, wholeWordFont } from './cardText';
import { glyphWidths } from './glyphWidths';

/** A letter that no face holds is as wide as the text is high. */
const wide = (length: number) => '\u4e00'.repeat(length);
const lines = (count: number) => Array(count).fill(wide(3)).join('\n');

// Eight lines at size 27 need 8 × 32 + 2 = 258, over the 256 available; at 26 they need 250. Width
// 260 starts at 28.08 and steps down by 1, so it ends at 17.08, just below 18.
test.each([
  ['a short title', 300, [wide(10)], 32, false],
  ['a title that has to shrink', 300, [lines(8)], 26, false],
  ['a title that never fits', 300, [lines(12)], 18, true],
  ['a narrow card keeps the fraction of its size', 260, [lines(20)], 17.08, true],
  ['nothing but a body', 300, ['', lines(12)], 32, false],
  ['a body one line too long', 300, ['', lines(13)], 18, true],
])('%s', (_, width, [title = '', body], font, overflow) => {
  const metrics = stackTextMetrics(width, 348, title, body);
  expect(metrics.font).toBeCloseTo(font, 5);
  expect(metrics).toMatchObject({ copyWidth: width - 44, copyHeight: 256, overflow });
});

// The title takes 38, the body 21 + 12, the meta 17 + 12, plus 2 spare. The line of links adds 21
// as text.
test('body, meta and links take their room from the title', () => {
  // Title, body and meta take 102 at the full size, and two links 100 more.
  const fits = (height: number, body: string) =>
    stackTextMetrics(300, height + 92, wide(3), body, wide(3)).font === 32;
  expect([fits(102, wide(3)), fits(101, wide(3))]).toEqual([true, false]);
  const linked = `${wide(3)}\nhttps://a.ru https://b.ru`;
  expect([fits(102 + 21 + 100, linked), fits(101 + 21 + 100, linked)]).toEqual([true, false]);
});

// Ten letters give 256 / 10, rounded down to 25. Fifteen would need 17, below the minimum of 18,
// so they are ignored.
test('a title shrinks for a long word, but not for one that would break anyway', () => {
  const size = (title: string) => wholeWordFont(title, 32, 256);
  expect([wide(8), `${wide(2)} ${wide(10)}`, wide(15)].map(size)).toEqual([32, 25, 32]);
});

// A letter lost from the table would silently measure as 1.
test('knows the width of every letter that cards are written in', () => {
  const count = (face: keyof typeof glyphWidths) =>
    glyphWidths[face].flatMap(([, letters]) => [...letters]).length;
  expect([count('lora'), count('manrope')]).toEqual([334, 215]);
});
