/*
 * Runs the browser's watcher on bare event targets that stand in for the document and the window,
 * with fake timers for the 100 ms in which events gather.
 */
import { isCutOff, watchWebConnectionRecovery } from './webConnection.web';

test('the page tries again once for every bunch of events, and not while it is hidden or offline', () => {
  jest.useFakeTimers();
  const page = Object.assign(new EventTarget(), { hidden: false });
  const browser = new EventTarget();
  Object.assign(globalThis, { document: page, window: browser });
  const calls: string[] = [];
  const stop = watchWebConnectionRecovery(
    () => calls.push('resume'),
    () => calls.push('offline'),
  );
  const tell = (...events: string[]) => {
    for (const event of events) browser.dispatchEvent(new Event(event));
    // Comes on top of the named events, so the first bunch has four events and still leads to one
    // `resume`.
    page.dispatchEvent(new Event('visibilitychange'));
    jest.advanceTimersByTime(100);
  };
  tell('online', 'focus', 'pageshow');
  expect(calls).toEqual(['resume']);
  page.hidden = true;
  tell('focus');
  page.hidden = false;
  browser.dispatchEvent(new Event('focus'));
  // Cancels the timer that `focus` has just started, so only `offline` is called.
  browser.dispatchEvent(new Event('offline'));
  jest.advanceTimersByTime(100);
  expect(calls).toEqual(['resume', 'offline']);
  expect(isCutOff()).toBe(true);
  browser.dispatchEvent(new Event('online'));
  expect(isCutOff()).toBe(false);
  // The `online` before it has started a timer again. Stopping must clear that as well as the
  // listeners, or a third call would follow.
  stop();
  tell('online', 'offline');
  expect(calls).toHaveLength(2);
  jest.useRealTimers();
});
