import { useCallback, useInsertionEffect, useRef } from 'react';

/**
 * A function that stays the same and calls the callback of the newest render. It is for timers, gestures,
 * subscriptions and what goes on after a wait; a render itself must not call it.
 *
 *     const close = useLatest(onClose);
 *     const latest = useLatest(() => props); // later: latest().busy
 */
export function useLatest<Args extends unknown[], Result>(
  callback: (...args: Args) => Result,
): (...args: Args) => Result {
  const newest = useRef(callback);
  // This effect runs before all others, so that also the layout effects of children find the new callback.
  useInsertionEffect(() => {
    newest.current = callback;
  });
  return useCallback((...args) => newest.current(...args), []);
}
