import { isDrawable } from '@/domain/base/strokes';
import { type DrawingPoint, makePath } from './drawingFormat';
import { lightDrawing } from './lightDrawing';

/** Points along a path, as every renderer reads it. */
function pointsOf(path: string): DrawingPoint[] {
  const points: DrawingPoint[] = [];
  let [x, y, controlX, controlY] = [0, 0, 0, 0];
  for (const [, command = '', rest = ''] of path.matchAll(/([a-z])([^a-z]+)/gi)) {
    const isRelative = command === command.toLowerCase();
    const numbers = rest.trim().split(/ +/).map(Number);
    const places = numbers.map((number, index) => number + (isRelative ? (index % 2 ? y : x) : 0));
    const [toX = 0, toY = 0] = places.slice(-2);
    const fromX = x;
    const fromY = y;
    if (/t/i.test(command)) [controlX, controlY] = [2 * x - controlX, 2 * y - controlY];
    else [controlX = 0, controlY = 0] = /q/i.test(command) ? places : [x, y];
    for (let share = 0; share <= 1; share += 1 / 32) {
      const at = (from: number, control: number, to: number) =>
        from * (1 - share) ** 2 + control * 2 * share * (1 - share) + to * share ** 2;
      if (!/m/i.test(command)) points.push({ x: at(fromX, controlX, toX), y: at(fromY, controlY, toY) });
    }
    [x, y] = [toX, toY];
    if (!/[qt]/i.test(command)) [controlX, controlY] = [x, y];
  }
  return points;
}

/** How far the point of one line that strays most lies from the other. */
const straying = (line: DrawingPoint[], other: DrawingPoint[]) =>
  Math.max(
    ...line.map(({ x, y }) => Math.min(...other.map((point) => Math.hypot(point.x - x, point.y - y)))),
  );

const drawn = (count: number, place: (share: number) => [x: number, y: number]) =>
  Array.from({ length: count + 1 }, (_, step) => {
    const [x, y] = place(step / count);
    // No hand is quite steady.
    return { x: x + Math.sin(step / 3) / 3, y: y + Math.cos(step / 4) / 3 };
  });
const square = (share: number): [number, number] => {
  const side = (place: number) => 60 + 100 * Math.max(0, Math.min(1, place, 3 - place));
  return [side(share * 4), side(share * 4 - 1)];
};

test.each([
  ['a house', 0.2, drawn(120, square)],
  ['a circle', 0.2, drawn(60, (share) => [90 + 40 * Math.cos(share * 6.4), 90 + 40 * Math.sin(share * 6.4)])],
  [
    'a small letter',
    0.3,
    drawn(14, (share) => [20 + 5 * Math.cos(share * 6.4), 20 + 8 * Math.sin(share * 6.4)]),
  ],
  [
    'a line over itself',
    0.2,
    drawn(90, (share) => [40 + 90 * Math.abs(((share * 3 + 1) % 2) - 1), 50 + 6 * share]),
  ],
  ['a quick hatching', 0.4, drawn(40, (share) => [30 + 90 * share, 90 + 40 * Math.sin(share * 31)])],
])('%s looks as it was drawn', (_, share, points) => {
  const path = makePath(points);
  const [light = ''] = lightDrawing([`#30302E|${path}`]);
  expect(light.length).toBeLessThan(path.length * share);
  expect(isDrawable(light)).toBe(true);
  expect(straying(pointsOf(path), pointsOf(light))).toBeLessThan(1.2);
  expect(straying(pointsOf(light), pointsOf(path))).toBeLessThan(1.2);
});

test('a dot stays a dot, a background stays first, and a drawing is made lighter only once', () => {
  const dot = makePath([{ x: 12.34, y: 56.78 }]);
  const trembling = makePath([
    { x: 12.34, y: 56.78 },
    { x: 12.4, y: 56.8 },
  ]);
  const others = ['#412329|M0 0H320V300H0Z', '#FF3C35|M160 230C40 150 80 50 160 110', 'M 1 2'];
  const light = lightDrawing([...others, `#FF3C35|${dot}`, `#30302E|${trembling}`]);
  expect(light).toEqual([...others, '#FF3C35|M12.5 57l0.1 0.1', 'M12.5 57l0.1 0.1']);
  expect(lightDrawing(light)).toEqual(light);
});
