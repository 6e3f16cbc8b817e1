import { freePoint, viewCentredOn, visibleBoardCenter, wishBoardPreview } from './boardLayout';
import { sourceGestureMode } from './sourceGestureMode';

const item = { wishId: 'a', x: 4, y: -2, scale: 2, rotation: 0 };
const about = (value: number) => expect.closeTo(value);

test('the miniature holds every cover, turned ones with their corners', () => {
  expect(wishBoardPreview([])).toEqual([]);
  expect(wishBoardPreview([item])).toMatchObject([{ left: about(0), top: about(0), size: about(88) }]);
  expect(wishBoardPreview([{ ...item, rotation: 45 }])).toMatchObject([{ size: about(88 / Math.SQRT2) }]);
  expect(wishBoardPreview([item, { ...item, x: 4.72 }])).toMatchObject([
    { left: about(0), top: about(22), size: about(44) },
    { left: about(44), top: about(22), size: about(44) },
  ]);
});

test('the view finds a cover, as far as the board can move', () => {
  const canvas = { side: 300, height: 600 };
  const view = viewCentredOn({ x: 1, y: -0.25 }, canvas, 2);
  expect(visibleBoardCenter(canvas, view)).toEqual({ x: 1, y: -0.25 });
  expect(viewCentredOn({ x: 9, y: -8 }, canvas, 2)).toEqual({ x: -3, y: 3, scale: 2 });
});

test('covers that are tapped one after the other lie around the middle, and none on another', () => {
  const middle = { x: 0.5, y: 0.7 };
  const placed: (typeof middle)[] = [];
  for (let count = 0; count < 12; count += 1) placed.push(freePoint(middle, placed));
  expect(placed[0]).toEqual(middle);
  const apart = (one: typeof middle, other: typeof middle) => Math.hypot(one.x - other.x, one.y - other.y);
  expect(Math.max(...placed.map((point) => apart(point, middle)))).toBeLessThan(0.65);
  expect(
    Math.min(...placed.flatMap((one, n) => placed.slice(n + 1).map((other) => apart(one, other)))),
  ).toBeGreaterThan(0.09);
});

test.each([
  ['pending', 0, -5, 'pending'],
  ['pending', 2, -7, 'drag'],
  ['pending', 7, -3, 'scroll'],
  ['pending', 9, -9, 'scroll'],
  ['scroll', 0, -80, 'scroll'],
] as const)('a finger on the strip in "%s" that has moved by %d, %d is in "%s"', (mode, dx, dy, next) => {
  expect(sourceGestureMode(mode, dx, dy)).toBe(next);
});
