/*
 * Drives `createAlbumTouches` with made-up times against a fake surface, so nothing is rendered or
 * awaited. `album` gives it three pages and records the strip, the zoom and the outcomes in
 * `seen`, while `drag` and `tap` play whole gestures. Nothing calls `rest` after a turn, so an
 * album that has turned ignores further touches.
 */
import { createAlbumTouches } from './albumTouches';
import { PHOTO_ZOOM_DEFAULT } from './photoGeometry';

/** A square photo on an upright phone. */
function album(index = 1, revealing = false) {
  const seen = { zoom: PHOTO_ZOOM_DEFAULT, strip: [0, 0], outcomes: [] as string[] };
  const touches = createAlbumTouches({
    read: () => ({
      index,
      count: 3,
      viewport: { width: 390, height: 800 },
      size: { width: 100, height: 100 },
      revealing,
    }),
    drag(dx, dy) {
      seen.strip = [dx, dy];
    },
    applyZoom(zoom, done) {
      seen.zoom = zoom;
      // Ends the animation at once, so that a double tap doesn't leave the album busy.
      done?.();
    },
    // Does nothing, so `seen.strip` still tells where the drag had moved the strip.
    reset() {},
    turn: (page) => seen.outcomes.push(`page ${page}`),
    leave: (direction) => seen.outcomes.push(`leave ${direction}`),
  });
  // After 1000 ms the start has left the trail, so the speed is 0 and only distance counts. In 40
  // ms, 30 points make 0.75 per millisecond, which is above the 0.65 of a flick.
  const drag = (dx: number, dy: number, time = 1000) => {
    const end = { x: 200 + dx, y: 400 + dy };
    touches.touch([{ x: 200, y: 400 }], 0);
    touches.follow([end], time);
    touches.release(end, time);
  };
  const tap = (x: number, at: number) => {
    touches.touch([{ x, y: 400 }], at);
    touches.release({ x, y: 400 }, at);
  };
  return { seen, touches, drag, tap };
}

// Distance alone turns a page from 0.2 × 390 = 78 and closes from 0.16 × 800 = 128. A flick needs
// more than 24 across, so exactly 24 does nothing.
test.each([
  [-77, 0, 1000, []],
  [-78, 0, 1000, ['page 2']],
  [30, 0, 40, ['page 0']],
  [24, 0, 10, []],
  [0, 127, 1000, []],
  [0, 128, 1000, ['leave 1']],
  [0, -33, 40, ['leave -1']],
])('a drag by %d, %d in %d ms leads to %j', (dx, dy, time, outcomes) => {
  const { seen, drag } = album();
  drag(dx, dy, time);
  expect(seen.outcomes).toEqual(outcomes);
});

test('the first page gives way by a quarter, and a growing photo not at all', () => {
  const first = album(0);
  first.drag(200, 0);
  expect(first.seen).toMatchObject({ strip: [50, 0], outcomes: [] });
  const growing = album(1, true);
  growing.drag(200, 0);
  expect(growing.seen).toMatchObject({ strip: [0, 0], outcomes: [] });
});

test('a double tap zooms about its place, and a zoomed photo is only moved, as far as its edges', () => {
  const { seen, touches, tap, drag } = album();
  tap(295, 0);
  // No double tap yet: 300 ms is just too late, and the next tap is 30 points away, just too far.
  tap(295, 300);
  tap(265, 400);
  expect(seen.zoom.scale).toBe(1);
  tap(265, 500);
  // The tap lies 70 right of the middle, and growing by 1.5 more moves the photo by -70 × 1.5 =
  // -105.
  expect(seen.zoom).toEqual({ scale: 2.5, x: -105, y: 0 });

  drag(-900, 900);
  touches.move('next');
  // The photo fits as 390 by 390 and is now 975 wide and high, so it may move by (975 - 390) / 2
  // and (975 - 800) / 2.
  expect(seen).toMatchObject({ zoom: { scale: 2.5, x: -292.5, y: 87.5 }, outcomes: [] });
  tap(100, 2000);
  tap(100, 2100);
  expect(seen.zoom).toEqual(PHOTO_ZOOM_DEFAULT);
});

test('a pinch stops at five, and the finger that stays goes on moving the photo', () => {
  const { seen, touches } = album();
  const at = (...places: number[]) => places.map((x) => ({ x, y: 400 }));
  touches.touch(at(185, 205), 0);
  // From 20 to 200 apart would be tenfold, which is cut to 5.
  touches.follow(at(95, 295), 10);
  touches.touch(at(95), 20);
  touches.follow(at(135), 30);
  expect(seen.zoom).toEqual({ scale: 5, x: 40, y: 0 });
});

test('the album leaves once, even when the phone is turned meanwhile', () => {
  const { seen, touches, drag } = album();
  drag(0, 300);
  expect(touches.rest()).toBe(false);
  touches.dismiss();
  touches.move('next');
  expect(seen.outcomes).toEqual(['leave 1']);
});
