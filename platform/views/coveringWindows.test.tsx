import { act, renderHook } from '@testing-library/react-native';
import { coveringWindows, useCoveringWindow, usePlace, useUnfinished } from './coveringWindows';

/** A window in which somebody is writing, and turns pages. */
const openWindow = (writing = true) =>
  renderHook(() => {
    useCoveringWindow({ onPutAway: () => {} });
    useUnfinished(() => writing);
    return usePlace('page', 1);
  });

test('whoever was interrupted finds their page again, and a window that is opened later begins anew', () => {
  jest.useFakeTimers();
  const interrupt = () => {
    const { result, unmount } = openWindow();
    act(() => result.current[1](3));
    const ways = coveringWindows.putAway(true);
    unmount();
    for (const back of ways) back();
  };
  const pageOfNext = () => {
    const { result, unmount } = openWindow();
    const [page] = result.current;
    unmount();
    return page;
  };
  interrupt();
  expect([pageOfNext(), pageOfNext()]).toEqual([3, 1]);

  // They are called away again before they have gone on writing.
  interrupt();
  const returned = openWindow(false);
  const ways = coveringWindows.putAway(true);
  returned.unmount();
  for (const back of ways) back();
  expect(pageOfNext()).toBe(3);

  // The window doesn't open again in time, since what it was about has ended.
  interrupt();
  jest.advanceTimersByTime(60_000);
  expect(pageOfNext()).toBe(1);
  jest.useRealTimers();
});
