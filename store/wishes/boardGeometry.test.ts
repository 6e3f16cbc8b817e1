/*
 * Checks the geometry of the wish board with numbers that can be followed by hand. The shared
 * cover, view and frame are combined so that a point passes from touches on the screen, through
 * the frame's corner and width, then through the view's shift and zoom, to a place on the board.
 * Gestures are started with one set of touches and moved with another, as in real use. Results
 * that went through division or trigonometry are compared loosely, limits and untouched values
 * exactly.
 */
import type { WishBoardItem, WishBoardView } from '@/domain/records/wishes';
import {
  boardDropPoint,
  boardScreenPoint,
  boardTransform,
  moveBoardGesture,
  moveBoardViewGesture,
  type Point,
  restoreBoardView,
  startBoardGesture,
  startBoardViewGesture,
} from './boardGeometry';

const item: WishBoardItem = { wishId: 'w', x: 0.4, y: 0.6, scale: 1, rotation: 0 };
const view: WishBoardView = { x: 0.1, y: -0.2, scale: 2 };
const frame = { x: 20, y: 100, side: 400, height: 600 };
const at = (x: number, y: number): Point => ({ x, y });

// Each pair is a patch and what it changes; fields missing from the second object must stay as in
// `item`. The range of angles leaves out 180 itself: 540 and 180 both become -180, and -181
// becomes 179. The text '1' doesn't count as a number, so x stays 0.4.
test.each([
  [
    { x: 20, y: Number.NaN, scale: 0, rotation: 540 },
    { x: 9, scale: 0.5, rotation: -180 },
  ],
  [
    { x: '1', y: -20, scale: 9, rotation: -181 },
    { y: -8, scale: 3, rotation: 179 },
  ],
  [{ rotation: 180 }, { rotation: -180 }],
  // Reckoned round the circle, this angle would come out different in its last digit.
  [{ rotation: 0.1 }, { rotation: 0.1 }],
  [null, {}],
])('a cover takes from %j what is a number and within bounds', (patch, changed) => {
  expect(boardTransform(item, patch)).toEqual({ ...item, ...changed });
});

test('a view is brought within bounds', () => {
  expect(restoreBoardView({ x: 5, y: 'a', scale: 10 })).toEqual({ x: 3, y: 0, scale: 4 });
  expect(restoreBoardView(undefined)).toEqual({ x: 0, y: 0, scale: 1 });
});

test('a cover lands where it is let go, within the frame', () => {
  const plain = { x: 0, y: 0, scale: 1 };
  // The right edge still counts: (420 - 20) / 400 = 1. Heights are divided by the width too, so
  // the lower edge in the next check is 600 / 400 = 1.5.
  expect(boardDropPoint(at(420, 300), frame, plain)).toEqual(at(1, 0.5));
  expect(boardDropPoint(at(220, 700), frame, plain)).toEqual(at(0.5, 1.5));
  // Without a height the frame is square, so 600 below its top is outside a side of 400.
  expect(boardDropPoint(at(220, 700), { ...frame, height: undefined }, plain)).toBeNull();
  expect(boardDropPoint(at(421, 300), frame, plain)).toBeNull();
  // A frame not yet measured has side 0, and 0 / 0 would give NaN.
  expect(boardDropPoint(at(20, 100), { ...frame, side: 0 }, plain)).toBeNull();
  const point = boardDropPoint(at(100, 300), frame, view);
  expect(boardScreenPoint(point as Point, view)).toEqual({ x: expect.closeTo(0.2), y: expect.closeTo(0.5) });
});

describe('touching a cover', () => {
  const move = (from: Point[], to: Point[], start = item) =>
    moveBoardGesture(startBoardGesture(start, from), to, frame.side, view, frame);

  test('one finger moves it by as much as it moves itself', () => {
    const moved = move([at(200, 200)], [at(280, 160)]);
    // 80 to the right and 40 up are 0.2 and -0.1 of the width, which zoom 2 halves to 0.1 and
    // -0.05.
    expect(moved).toEqual({ ...item, x: expect.closeTo(0.5), y: expect.closeTo(0.55) });
    expect(move([at(200, 200)], [])).toBe(item);
  });

  test('two fingers turn and enlarge it about what they hold', () => {
    // The middle between the fingers lies on the middle of the cover.
    const center = boardScreenPoint(item, view);
    const [x, y] = [frame.x + center.x * frame.side, frame.y + center.y * frame.side];
    // The fingers go from 20 to 40 apart, hence scale 2, and from angle 0 to 90. Since y grows
    // downwards on the screen, that is clockwise.
    const turned = move([at(x - 10, y), at(x + 10, y)], [at(x, y - 20), at(x, y + 20)]);
    expect(turned).toEqual({
      ...item,
      x: expect.closeTo(item.x),
      y: expect.closeTo(item.y),
      scale: 2,
      rotation: expect.closeTo(90),
    });

    // Held at its right side, a quarter turn clockwise about the fingers lifts the cover above them.
    const edge = x + 40;
    const lifted = move([at(edge - 10, y), at(edge + 10, y)], [at(edge, y - 10), at(edge, y + 10)]);
    const place = boardScreenPoint(lifted, view);
    expect(frame.x + place.x * frame.side).toBeCloseTo(edge);
    expect(frame.y + place.y * frame.side).toBeCloseTo(y - 40);

    // 90 times the distance stops at the largest scale. With one finger lifted, or both starting
    // on one spot, there is no ratio to take, and the scale stays.
    expect(move([at(0, 0), at(10, 0)], [at(0, 0), at(900, 0)]).scale).toBe(3);
    expect(move([at(0, 0), at(10, 0)], [at(0, 0)]).scale).toBe(1);
    expect(move([at(5, 5), at(5, 5)], [at(0, 0), at(9, 0)]).scale).toBe(1);
  });
});

test('two fingers enlarge the board about what they hold, up to four times', () => {
  const from = [at(100, 300), at(200, 300)];
  const to = [at(50, 420), at(200, 420)];
  const next = moveBoardViewGesture(startBoardViewGesture(view, from), to, frame);
  // The distance grows from 100 to 150, so zoom 2 becomes 3. The slant of the fingers is ignored.
  expect(next.scale).toBe(3);
  // The board point under the old middle (150, 300) must lie under the new one (125, 420). A null
  // becomes NaN, to which no number is close, so the check can't pass by accident.
  expect(boardDropPoint(at(125, 420), frame, next)).toEqual({
    x: expect.closeTo(boardDropPoint(at(150, 300), frame, view)?.x ?? Number.NaN),
    y: expect.closeTo(boardDropPoint(at(150, 300), frame, view)?.y ?? Number.NaN),
  });
  const wide = [at(0, 300), at(300, 300)];
  expect(moveBoardViewGesture(startBoardViewGesture(view, from), wide, frame).scale).toBe(4);
});
