/*
 * Drives `useNow` and `useToday` with fake timers and a mocked lifecycle. `pass` lets time run, so
 * that timers fire on the way, while `comeBackAt` moves the clock alone and then reports a return,
 * as after a stay in the background.
 */
import { act, renderHook } from '@testing-library/react-native';
import { timeOnDay } from '@/domain/base/localTime';
import { watchLifecycle } from './lifecycle';
import { useNow, useToday } from './useNow';

jest.mock('./lifecycle');

const evening = timeOnDay('2025-03-14', '23:50');
const pass = (time: number) => act(() => jest.advanceTimersByTime(time));
const comeBackAt = (time: number) => {
  jest.setSystemTime(time);
  // The last call holds the listener of the newest subscription; an earlier one may belong to a
  // clock that was given up.
  act(() => jest.mocked(watchLifecycle).mock.lastCall?.[0]('active'));
};

beforeEach(() => {
  jest.useFakeTimers({ now: evening + 20_000 });
  // Unsubscribing calls what `watchLifecycle` returned, so the mock has to return a function.
  jest.mocked(watchLifecycle).mockReturnValue(() => {});
});
afterEach(() => jest.useRealTimers());

test('the time moves on at full steps and on a return, and at once with another step', () => {
  const { result, rerender } = renderHook(useNow, { initialProps: 60_000 });
  pass(39_999);
  rerender(60_000);
  expect(result.current).toBe(evening + 20_000);
  pass(1);
  expect(result.current).toBe(evening + 60_000);

  comeBackAt(evening + 200_000);
  expect(result.current).toBe(evening + 200_000);
  // The return at 200 s set a new timer for the full minute at 240 s, so the 5 s after it don't
  // show.
  pass(45_000);
  expect(result.current).toBe(evening + 240_000);

  rerender(1000);
  expect(result.current).toBe(evening + 245_000);
  pass(1000);
  expect(result.current).toBe(evening + 246_000);
});

test('the day renders again only when it is another, and leaves no timer behind', () => {
  const days: string[] = [];
  const { unmount } = renderHook(() => days.push(useToday()));
  // The first step takes 40 s, so the tenth falls on midnight; the other steps render nothing.
  for (let minute = 0; minute < 20; minute += 1) pass(60_000);
  comeBackAt(timeOnDay('2025-03-17', '08:00'));
  expect(days).toEqual(['2025-03-14', '2025-03-15', '2025-03-17']);

  unmount();
  pass(60_000);
  expect(jest.getTimerCount()).toBe(0);
});
