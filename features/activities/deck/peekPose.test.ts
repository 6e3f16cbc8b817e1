/*
 * Samples the mascot's pose at single moments, given as shares of the 3.8 seconds, for a size of
 * 80.
 */
import { activityPeekPose } from './peekPose';

test('the mascot comes from behind the card, holds on to it, and is gone again', () => {
  expect(activityPeekPose(0, 80)).toEqual({ y: 80, gripY: 2, fingers: 0, blink: 0, smile: 0 });
  expect(activityPeekPose(1.3 / 3.8, 80)).toMatchObject({ y: 0, blink: 1, smile: 0 });
  // At 1.9 seconds the smile is 2/3 through its fade, which `ease` turns into 20/27.
  expect(activityPeekPose(0.5, 80)).toEqual({
    y: 0,
    gripY: 0,
    fingers: 1,
    blink: 0,
    smile: expect.closeTo(20 / 27),
  });
  expect(activityPeekPose(1, 80)).toMatchObject({ y: 80, gripY: -2, fingers: 0 });
});

test.each([0.1, 0.34, 0.5, 0.8])('a retreat at %d leaves nothing in sight', (t) => {
  expect(activityPeekPose(t, 80, 1)).toMatchObject({ y: expect.closeTo(80), fingers: 0, blink: 0, smile: 0 });
});
