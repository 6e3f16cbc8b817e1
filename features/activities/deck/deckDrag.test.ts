/*
 * Checks the arithmetic of drags and throws as plain function calls, without gestures or
 * animations. `drag` replays a finger's way through `followFinger` and asks `committedSide` for
 * the outcome; the other tests call single functions with numbers that can be worked out by hand.
 */
import { activityDragTranslation, portalReveal } from './cardMotion';
import { activityCardExit, browsePullDirection } from './cardSwipe';
import { committedSide, type DeckRules, followFinger, grabOffset, leaveTarget, type Side } from './deckDrag';

const stack: DeckRules = {
  stacked: true,
  scrollable: false,
  canPrevious: true,
  canNext: true,
  dragOnly: false,
  height: 348,
};

/**
 * Counted from where the finger came down, not from the point before.
 */
type Point = [dx: number, dy: number];

/** Moves a finger through the points over a deck that is 400 wide, and lifts it at the last. */
function drag(rules: Partial<DeckRules>, ...points: Point[]) {
  const deck = { ...stack, ...rules };
  let at = { mode: 0 as Side, rear: 0 as Side, x: 0, y: 0 };
  // Mode and rear go back in with each point, since the direction fixed by an early point decides
  // how later ones are read.
  for (const [dx, dy] of points) at = followFinger(deck, at.mode, at.rear, dx, dy);
  const [dx, dy] = points.at(-1) as Point;
  return { ...at, side: committedSide(deck, at.mode, dx, dy, 400) };
}

// At a width of 400 the sideways threshold is min(90, 112) = 90. Over a scrolling text, 100 across
// passes 1.5 × 60 = 90 but not 1.5 × 70 = 105.
test.each<[string, Partial<DeckRules>, Point, Side]>([
  ['to the left', {}, [-90, 0], 1],
  ['not far enough', {}, [-89, 0], 0],
  ['to the right', {}, [90, 0], -1],
  ['up', {}, [0, -92], 1],
  ['not high enough', {}, [0, -91], 0],
  ['down', {}, [0, 300], 0],
  ['past the last card', { canNext: false }, [-300, 0], 0],
  ['before the first card', { canPrevious: false }, [300, 0], 0],
  ['where only buttons lead on', { dragOnly: true }, [-300, 0], 0],
  ['clearly across a text that scrolls', { scrollable: true }, [-100, -60], 1],
  ['aslant over such a text', { scrollable: true }, [-100, -70], 0],
  ['along such a text', { scrollable: true }, [0, -300], 0],
  ['to the right without a stack', { stacked: false }, [90, 0], -1],
])('a drag %s', (_name, rules, point, side) => {
  expect(drag(rules, point).side).toBe(side);
});

test('a stack keeps to the direction in which a drag began', () => {
  // The first 10 points to the left fix mode 1, so the way back to the right is held at the limit
  // of 48.
  expect(drag({}, [-10, 0], [300, 0])).toMatchObject({ side: 0, rear: 1, x: 48 });
  expect(drag({}, [10, 0], [90, -300])).toMatchObject({ side: -1, rear: -1 });
  // 7 points are still a tap, so the direction is fixed only by the second point.
  expect(drag({}, [-7, 0], [300, 0])).toMatchObject({ side: -1, x: 300 });
  expect(drag({ stacked: false }, [-10, 0], [300, 0])).toMatchObject({ side: -1, rear: -1, x: 300 });
});

test('a card resists where it has nowhere to go', () => {
  expect(activityDragTranslation(100, 100, false, true)).toEqual({ x: 25, y: 25 });
  expect(activityDragTranslation(-400, -200, true, false)).toEqual({ x: -48, y: -48 });
  expect(activityDragTranslation(-400, -200, false, true)).toEqual({ x: -400, y: -200 });
});

// `grabOffset` has to undo the resistance: 20 to the right in mode 1 becomes 80, which is drawn at
// 20 again. This holds only below the limit of 48.
test.each<[Partial<DeckRules>, Side, number, number]>([
  [{}, 1, -60, -30],
  [{}, 1, 20, 10],
  [{}, -1, 70, 10],
  [{ canNext: false }, 1, -20, -10],
])('a card that is caught on its way back stays where it is: %j, %d', (rules, mode, x, y) => {
  const deck = { ...stack, ...rules };
  const grab = grabOffset(deck, mode, x, y);
  expect(followFinger(deck, mode, mode, grab.x, grab.y)).toMatchObject({ x, y });
});

test('a thrown card flies on the way it was going, until it is out of sight', () => {
  const still = { x: 0, y: 0 };
  const far = leaveTarget(stack, 1, { x: -120, y: 30 }, still, 300);
  expect(far.x / far.y).toBeCloseTo(-4);
  expect(far.x).toBeLessThan(-400);
  expect(leaveTarget({ ...stack, stacked: false }, 1, { x: -120, y: 0 }, still, 300).x).toBeCloseTo(-400);
  // The drift is (30 + 0.2 × 60) / 120 = 0.35 of the travel of 380.
  expect(activityCardExit(-120, 30, -1.5, 0.2, 300, 348)).toEqual({ x: -380, y: expect.closeTo(133) });
  expect(activityCardExit(10, -100, 0, -1, 300, 348)).toEqual({ x: expect.closeTo(42.8), y: -428 });
  // The speed counts as -2 at most, and the share of -270 / 200 is cut to -0.95.
  expect(activityCardExit(-200, -150, 0, -3, 300, 348)).toEqual({ x: -380, y: -361 });
});

test('the words of a growing neighbour come last', () => {
  expect(portalReveal(-5, 300)).toEqual({ progress: 0, scale: 0.06, textOpacity: 0 });
  // 336 of 400 is 0.84, halfway from 0.68 to 1.
  expect(portalReveal(336, 300).textOpacity).toBeCloseTo(0.5);
});

test('only a pull downwards takes another length', () => {
  // -60 would pass a threshold of 50, but upwards 92 still holds.
  expect([-92, -60, 60, 40].map((dy) => browsePullDirection(0, dy, 50))).toEqual([1, 0, -1, 0]);
  expect(browsePullDirection(80, -100)).toBe(0);
});
