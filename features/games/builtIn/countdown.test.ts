/*
 * Takes one countdown through a stop, a new run, a jump of the clock, the end of the minute and a
 * restart. Each expectation builds on the time that the earlier steps have used up.
 */
import { createCountdown } from './countdown';

test('a minute stands still while nobody looks, ends by itself, and begins anew', () => {
  jest.useFakeTimers();
  const countdown = createCountdown();
  const stop = countdown.run();
  countdown.toggle();
  jest.advanceTimersByTime(2900);
  stop();
  jest.advanceTimersByTime(10_000);
  countdown.run();
  jest.advanceTimersByTime(900);
  // The 10 seconds after `stop` don't count. The last check came 800 ms into the second run: 60
  // 000 − 2900 − 800 leaves 56 300 ms, which rounds up to 57.
  expect(countdown.view()).toEqual({ seconds: 57, running: true });

  // Timers stand still while the phone sleeps.
  jest.setSystemTime(Date.now() + 30_500);
  // The jump alone fires no timer. The next check finds 31 500 ms gone since the second `run`, so
  // 57 100 − 31 500 leaves 25 600 ms, shown as 26.
  jest.advanceTimersByTime(200);
  expect(countdown.view()).toEqual({ seconds: 26, running: true });

  jest.advanceTimersByTime(100_000);
  expect(countdown.view()).toEqual({ seconds: 0, running: false });
  countdown.toggle();
  expect(countdown.view()).toEqual({ seconds: 60, running: true });
  jest.useRealTimers();
});
