/*
 * Tries both swipe rules at and around their limits.
 */
import { shouldFinishEdgeSwipe, shouldStartEdgeSwipe } from './edgeSwipe';

// 28 from the edge still counts, but a move of 12 is too short, and 32 is not more than 1.6 × 20 =
// 32.
test.each([
  [28, 13, 0, true],
  [29, 50, 0, false],
  [0, 12, 0, false],
  [0, 32, 20, false],
  [0, -50, 0, false],
])('a finger %p from the edge that moves by %p, %p pulls: %p', (fromEdge, dx, dy, pulls) => {
  expect(shouldStartEdgeSwipe(fromEdge, dx, dy)).toBe(pulls);
});

// At a width of 390 the distance to pass is 0.28 × 390 = 109.2, so 110 is enough. 150 fails, being
// less than 1.3 × 120 = 156.
test.each([
  [100, 0, 0, false],
  [100, 0, 0.7, true],
  [38, 0, 5, false],
  [110, 0, 0, true],
  [150, 120, 0, false],
])('let go after %p, %p at a speed of %p, it goes all the way: %p', (dx, dy, speed, goes) => {
  expect(shouldFinishEdgeSwipe(dx, dy, speed, 390)).toBe(goes);
});
