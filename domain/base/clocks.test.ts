import { deviceNow, hearServerTime, serverNow } from './clocks';

const HOUR = 3_600_000;

test('a slow answer moves the clock of the server only when it was wrong', () => {
  jest.useFakeTimers();
  /**
   * How far the device is found to be ahead of the server, when it is ahead by `wrong`. The request takes `there` to
   * arrive, and the answer takes `back`.
   */
  const heard = (there: number, back: number, wrong: number) => {
    const sent = deviceNow();
    jest.advanceTimersByTime(there);
    const headers = new Headers({ 'x-server-time': `${Date.now() - wrong}` });
    jest.advanceTimersByTime(back);
    hearServerTime(headers, sent);
    return Date.now() - serverNow();
  };
  expect(heard(200, 9000, 0)).toBe(0);
  expect(heard(9000, 200, 0)).toBe(0);
  expect(heard(1000, 3000, HOUR)).toBe(HOUR + 1000);
  expect(heard(10, 10, HOUR)).toBe(HOUR);
  expect(heard(10, 9000, HOUR)).toBe(HOUR);
  expect(heard(10, 10, 0)).toBe(0);
  // The server refuses what is stamped with half a millisecond.
  expect(heard(10, 11, HOUR)).toBe(HOUR);
});
