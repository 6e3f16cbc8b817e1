import { pulledToRevealMascot, returnedToMascotEdge } from './mascotGestures';

test('the mascot returns with the beginning of a list, or when it is pulled down', () => {
  const offsets = [
    [20, 8, true],
    [8, 0, false],
    [3, -19, true],
    [200, 40, false],
  ] as const;
  for (const [previous, next, returns] of offsets) expect(returnedToMascotEdge(previous, next)).toBe(returns);
  const pulls = [
    [10, 24, true],
    [-30, 30, false],
    [0, 23, false],
  ] as const;
  for (const [dx, dy, reveals] of pulls) expect(pulledToRevealMascot(dx, dy)).toBe(reveals);
});
