/*
 * Samples all tracks at chosen moments, rounded to hundredths, to pin down the start, the left
 * arm's turning point and the final pose.
 */
import { valueAt, WELCOME_INTRO, welcomeIntro } from './welcomeIntro';

const pose = (time: number) =>
  Object.values(welcomeIntro).map((track) => Math.round(100 * valueAt(track, time)) / 100);

test('the heart comes from nowhere, reaches out, and stays with its arms open', () => {
  // Lines, appearance, lift, scale, tilt, left arm, right arm.
  expect(pose(-20)).toEqual([0, 0, 26, 0.94, 0, -18, 18]);
  expect(pose(1120)).toEqual([expect.any(Number), 0, 26, 0.94, 0, -18, 18]);
  expect(pose(2450)).toEqual([1, 1, expect.any(Number), expect.any(Number), -1.4, 14, expect.any(Number)]);
  // The right arm stops last: 1300 + 1100 + 460 + 500 + 650 = 4010. So 20 ms earlier it is still
  // at about -8.01.
  expect(pose(WELCOME_INTRO - 20)).not.toEqual(pose(WELCOME_INTRO));
  expect(pose(WELCOME_INTRO)).toEqual([1, 1, 0, 1, 0, 8, -8]);
});
