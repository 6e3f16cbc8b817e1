/*
 * Runs the polling on fake timers with a lifecycle that the tests control. One test counts how
 * many of 500 simulated phones ask in each second. The other takes a single polling through
 * foreground, background, return and stop, and compares the running totals.
 */
import type { Lifecycle } from '@/platform/running/lifecycle';
import { createForegroundPolling } from './foregroundPolling';

test('phones that begin at once soon ask one after the other', () => {
  jest.useFakeTimers();
  const poll = createForegroundPolling({ lifecycle: () => 'active', watchLifecycle: () => () => {} });
  const ask = jest.fn();
  const phones = Array.from({ length: 500 }, () => poll(ask, 15_000));
  for (let second = 1; second <= 15; second += 1) {
    ask.mockClear();
    jest.advanceTimersByTime(1000);
    // The random first wait lies between 7.5 and 15 seconds, so about 67 phones ask per second in
    // the second half. With a fixed wait, all 500 would ask in second 15.
    expect(ask.mock.calls.length).toBeLessThan(150);
  }
  for (const phone of phones) phone.stop();
  jest.useRealTimers();
});

test('nothing is asked while nobody looks, and at once when somebody does again', () => {
  jest.useFakeTimers();
  let tell = (_state: Lifecycle) => {};
  const watchLifecycle = (listener: (state: Lifecycle) => void) => {
    tell = listener;
    return () => {
      tell = () => {};
    };
  };
  const asked = { refresh: 0, recover: 0 };
  const count = (what: keyof typeof asked) => () => {
    asked[what] += 1;
  };
  const poll = createForegroundPolling({ lifecycle: () => 'active', watchLifecycle });
  const polling = poll(count('refresh'), 100, count('recover'));
  jest.advanceTimersByTime(250);
  // An unchanged interval must not restart the timer. A restart would cancel the third refresh,
  // which is due between 250 and 300 ms, and begin a new random wait.
  polling.setIntervalMs(100);
  jest.advanceTimersByTime(50);
  expect(asked).toEqual({ refresh: 3, recover: 0 });

  tell('background');
  tell('background');
  polling.refresh();
  polling.recover();
  polling.setIntervalMs(50);
  jest.advanceTimersByTime(1000);
  expect(asked).toEqual({ refresh: 3, recover: 0 });
  tell('active');
  tell('active');
  jest.advanceTimersByTime(50);
  expect(asked).toEqual({ refresh: 4, recover: 1 });

  polling.setIntervalMs(0);
  jest.advanceTimersByTime(1000);
  polling.stop();
  polling.refresh();
  tell('active');
  expect(asked).toEqual({ refresh: 4, recover: 1 });
  jest.useRealTimers();
});
