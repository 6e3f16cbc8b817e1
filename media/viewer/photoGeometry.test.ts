/*
 * Checks the frames between which a photo opens, with one that fits the viewport as 400 by 200.
 */
import { photoRevealFrames } from './photoGeometry';

const frames = (origin?: { x: number; y: number; width: number; height: number }) =>
  photoRevealFrames({ width: 400, height: 800 }, { width: 100, height: 50 }, origin);

test('a photo grows from its thumbnail, and without a usable one from a little less than itself', () => {
  const thumbnail = { x: 10, y: 20, width: 50, height: 50 };
  expect(frames(thumbnail)).toEqual({
    from: { ...thumbnail, radius: 0 },
    to: { x: 0, y: 300, width: 400, height: 200, radius: 0 },
  });
  for (const origin of [undefined, { ...thumbnail, width: 0 }, { ...thumbnail, x: Number.NaN }]) {
    // 0.92 of 400 by 200, centred: (400 - 368) / 2 = 16 and (800 - 184) / 2 = 308.
    expect(frames(origin).from).toEqual({ x: 16, y: 308, width: 368, height: 184, radius: 0 });
  }
});
