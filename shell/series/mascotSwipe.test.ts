import { createMascotSwipe } from './mascotSwipe';

const finger = (dy: number, vy = 0, dx = 0) => ({ dx, dy, vy, numberActiveTouches: 1 });

test.each([
  ['far and slowly', 33, 0.1, true],
  ['a little and slowly', 20, 0.1, false],
  ['a little and fast', 20, 0.7, true],
])('a swipe %s', (_, travel, speed, dismisses) => {
  jest.useFakeTimers();
  const onDismiss = jest.fn();
  const swipe = createMascotSwipe(onDismiss);
  expect([swipe.claims(finger(10, 0, 9)), swipe.claims(finger(10))]).toEqual([false, true]);
  swipe.begin();
  swipe.end(finger(travel - 10, speed));
  expect(onDismiss).toHaveBeenCalledTimes(Number(dismisses));
  expect(swipe.holdsTapsBack()).toBe(true);
  jest.advanceTimersByTime(350);
  expect(swipe.holdsTapsBack()).toBe(false);
  jest.useRealTimers();
});
