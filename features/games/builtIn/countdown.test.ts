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
  expect(countdown.view()).toEqual({ seconds: 58, running: true });

  jest.advanceTimersByTime(100_000);
  expect(countdown.view()).toEqual({ seconds: 0, running: false });
  countdown.toggle();
  expect(countdown.view()).toEqual({ seconds: 60, running: true });
  jest.useRealTimers();
});
