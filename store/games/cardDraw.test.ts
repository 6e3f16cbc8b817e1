/*
 * Checks card draws with fixed random sources, and pins the seeded numbers that phones have to
 * share.
 */
import { drawCard, newCardDraw } from './cardDraw';
import { randomFor, seededRandom } from './seededRandom';

test('every card comes once before any comes again, and never twice in a row', () => {
  let state = newCardDraw();
  const drawn: number[] = [];
  for (let draw = 0; draw < 9; draw += 1) {
    // A value just below 1 picks the last candidate. The ninth draw refills the empty pile without
    // card 0, the last one drawn.
    const next = drawCard(state, 8, () => 0.9999999);
    drawn.push(next.index);
    state = next.state;
  }
  expect(drawn).toEqual([7, 6, 5, 4, 3, 2, 1, 0, 7]);
  expect(state).toEqual({ remaining: [0, 1, 2, 3, 4, 5, 6], last: 7 });
  expect(drawCard({ remaining: [], last: 0 }, 3, () => 0).index).toBe(1);
  // A single card has to repeat.
  expect(drawCard({ remaining: [], last: 0 }, 1, () => 0.5)).toEqual({
    index: 0,
    state: { remaining: [], last: 0 },
  });
});

test('a seed gives the same draws on every phone', () => {
  // FNV-1a of "a" is 0xe40c292c.
  expect(randomFor('a')()).toBe(0xe40c292c / 2 ** 32);
  const random = seededRandom('guess-1');
  expect([random(), random(), random()]).toEqual([
    0.20335806161165237, 0.22404887317679822, 0.8057879309635609,
  ]);
});
