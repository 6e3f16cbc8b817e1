/*
 * Checks how the height is split, with and without a stable band.
 */
import { cardRoom } from './cardRoom';

const screen = {
  windowHeight: 1000,
  insets: { top: 24, bottom: 20 },
  panelHeight: 1000,
  contentHeight: 700,
  full: true,
  stable: true,
  articleOpen: false,
};

test('a steady screen shares its height between the cards and the answers', () => {
  // The gap is 20, so 244 - 62 - 20 = 162 and 244 - 8 - 20 = 216.
  expect(cardRoom(screen)).toEqual({ band: 244, height: 652, responseHeight: 162, answerHeight: 216 });
  const low = cardRoom({ ...screen, windowHeight: 600 });
  expect(low).toEqual({ band: 220, height: 276, responseHeight: 138, answerHeight: 192 });
});

test('elsewhere the cards take what was measured', () => {
  const loose = cardRoom({ ...screen, stable: false, panelHeight: 600 });
  // 210 and 264 are fixed values here, not derived from the band.
  expect(loose).toEqual({ band: 220, height: 682, responseHeight: 210, answerHeight: 264 });
  expect(cardRoom({ ...screen, askedBand: 180 }).band).toBe(180);
});
