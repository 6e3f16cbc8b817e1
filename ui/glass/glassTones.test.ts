/*
 * Pins down how a colour of the theme turns into a tone, a translucent fill and a border.
 */
import { C } from '@/ui/tokens';
import { flatEdge, flatFill, tintFor, toneOf } from './glassTones';

// "#919191" and "#929292" sit on either side of the limit for light colours: their channels
// average 145 and 146, and only an average above 145 gets the alpha 0.92 instead of 0.4.
test.each([
  [C.sage, 'rgba(45,43,39,0.4)'],
  [C.ink, 'rgba(240,232,222,0.92)'],
  ['#919191', 'rgba(145,145,145,0.4)'],
  ['#929292', 'rgba(146,146,146,0.92)'],
  ['rgba(1, 2, 3, .5)', 'rgba(1, 2, 3, .5)'],
  [C.card, undefined],
  ['#211b1e', 'rgba(33,27,30,0.4)'],
  ['#fff', undefined],
  ['transparent', undefined],
  [7, undefined],
])('%s shows through glass as %s', (colour, tint) => {
  expect(tintFor(colour)).toBe(tint);
});

test('a surface without a tone takes the one that goes with its colour', () => {
  expect([C.action, C.red, C.orangeLight, C.sage, undefined].map(toneOf)).toEqual([
    'accent',
    'accent',
    'bubble',
    'card',
    'card',
  ]);
  // `C.card` yields no tint, so the tone's own fill stands.
  expect(flatFill('card', C.card)).toBe('rgba(39,30,35,.88)');
  expect(flatFill('bubble', C.cream)).toBe('rgba(233,221,208,0.92)');
  expect(flatFill('control', C.cream)).toBeUndefined();
});

test('a flat surface keeps a border colour of its own, but not the colour of hairlines', () => {
  expect(flatEdge('#FFFFFF').borderTopColor).toBe('#FFFFFF');
  expect([C.line, undefined].map((colour) => flatEdge(colour).borderColor)).toEqual([
    'rgba(240,232,222,.055)',
    'rgba(240,232,222,.055)',
  ]);
});
