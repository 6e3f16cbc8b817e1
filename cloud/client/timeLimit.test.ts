import { renewLimit, timeLimit } from './timeLimit';

test('time counts only while nothing moves, and longer after a long text', () => {
  jest.useFakeTimers();
  const { signal } = timeLimit(1000);
  const passes = (milliseconds: number) => {
    jest.advanceTimersByTime(milliseconds);
    return !signal.aborted;
  };
  const alive = [passes(900)];
  renewLimit(signal);
  alive.push(passes(900));
  renewLimit(signal, 5000);
  alive.push(passes(5900), passes(100));
  expect(alive).toEqual([true, true, true, false]);
  jest.useRealTimers();
});
