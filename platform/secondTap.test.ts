/*
 * Feeds taps to `isSecondTap` one after another, so each answer depends on those before.
 */
import type { GestureResponderEvent } from 'react-native';
import { isSecondTap } from './secondTap';

const tap = (timestamp: number, pageY = 700) =>
  isSecondTap({ nativeEvent: { timestamp, pageX: 180, pageY } } as GestureResponderEvent);

test('a tap is the second of two when it comes soon and in the same place', () => {
  // The third comes only 140 ms after the second, but a finished pair doesn't count towards
  // another.
  expect([tap(0), tap(150, 710), tap(290)]).toEqual([false, true, false]);
  // First 400 ms is too long, then 60 points is too far.
  expect([tap(1000), tap(1400), tap(1500, 640)]).toEqual([false, false, false]);
});
