/**
 * Calls `work` after `delay` milliseconds, once there is nothing else to do. The returned function cancels that.
 *
 * @param limit milliseconds after the delay when it is called in any case
 */
export function whenIdle(work: () => void, delay: number, limit?: number): () => void {
  let forget = () => {};
  const timer = setTimeout(() => {
    // Some versions of Safari don't have `requestIdleCallback`.
    if (typeof requestIdleCallback === 'undefined') return work();
    const request = requestIdleCallback(work, { timeout: limit });
    forget = () => cancelIdleCallback(request);
  }, delay);
  return () => {
    clearTimeout(timer);
    forget();
  };
}
