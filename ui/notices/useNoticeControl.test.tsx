import { act, renderHook } from '@testing-library/react-native';
import { AccessibilityInfo } from 'react-native';
import { type Lifecycle, lifecycle, watchLifecycle } from '@/platform/running/lifecycle';
import { useNoticeControl } from './useNoticeControl';

jest.mock('@/platform/running/lifecycle');

let changeLifecycle: (state: Lifecycle) => void = () => {};

beforeEach(() => {
  jest.useFakeTimers();
  jest.mocked(lifecycle).mockReturnValue('active');
  jest.mocked(watchLifecycle).mockImplementation((listener) => {
    changeLifecycle = (state) => {
      jest.mocked(lifecycle).mockReturnValue(state);
      listener(state);
    };
    return () => {};
  });
});
afterEach(() => jest.useRealTimers());

const pass = (time: number) => act(() => jest.advanceTimersByTime(time));

test('a notice is timed only while somebody can see it, and outlives its place for a moment', () => {
  const { result } = renderHook(useNoticeControl);
  const { queue, register } = result.current;
  act(() => queue.push('раз'));
  pass(5000);
  expect(queue.snapshot()?.text).toBe('раз');

  act(() => void register(1, 0));
  pass(2900);
  let close = () => {};
  act(() => {
    close = register(2, 100);
  });
  expect(result.current.host).toBe(2);
  pass(1400);
  act(() => changeLifecycle('background'));
  pass(500);
  act(() => changeLifecycle('active'));
  pass(1000);
  act(() => close());
  expect(result.current.host).toBe(1);
  pass(1999);
  expect(queue.snapshot()?.text).toBe('раз');
  pass(1);
  expect(queue.snapshot()).toBeNull();
});

test('whoever reads slowly has the time that they asked Android for', async () => {
  jest.spyOn(AccessibilityInfo, 'getRecommendedTimeoutMillis').mockResolvedValueOnce(30_000);
  const { result } = renderHook(useNoticeControl);
  const { queue, register } = result.current;
  await act(async () => {
    register(1, 0);
    queue.push('раз');
  });
  pass(29_999);
  expect(queue.snapshot()?.text).toBe('раз');
  pass(1);
  expect(queue.snapshot()).toBeNull();
});

test('a notice with new words stays for its full time, however late they come', () => {
  const { result } = renderHook(useNoticeControl);
  const { queue, register } = result.current;
  act(() => void register(1, 0));
  act(() => queue.push('Отправлено', { duration: 20_000 }));
  for (const text of ['Отправится позже', 'Не удалось отправить']) {
    pass(19_000);
    act(() => void queue.reword(queue.snapshot()?.key ?? '', text));
  }
  pass(19_999);
  expect(queue.snapshot()?.text).toBe('Не удалось отправить');
  pass(1);
  expect(queue.snapshot()).toBeNull();
});

test('what went stale in the background makes room for the next at once', () => {
  const { result } = renderHook(useNoticeControl);
  const { queue, register } = result.current;
  act(() => void register(1, 0));
  act(() => queue.push('раз'));
  act(() => changeLifecycle('background'));
  pass(16_000);
  act(() => queue.push('два'));
  act(() => changeLifecycle('active'));
  expect(queue.snapshot()?.text).toBe('два');
  pass(2999);
  expect(queue.snapshot()?.text).toBe('два');
  pass(1);
  expect(queue.snapshot()).toBeNull();
});

test('the highest priority shows notices, and among equals the place made last', () => {
  const { result } = renderHook(useNoticeControl);
  const { register } = result.current;
  act(() => void register(3, 100));
  act(() => void register(2, 100));
  act(() => void register(4, 10));
  expect(result.current.host).toBe(3);
});
