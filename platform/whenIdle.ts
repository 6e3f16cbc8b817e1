/** Calls it after so many milliseconds, once there is nothing else to do. The returned function takes that back. */
export function whenIdle(work: () => void, delay: number): () => void {
  let forget = () => {};
  const timer = setTimeout(() => {
    // Not every Safari has it.
    if (typeof requestIdleCallback === 'undefined') return work();
    const request = requestIdleCallback(work);
    forget = () => cancelIdleCallback(request);
  }, delay);
  return () => {
    clearTimeout(timer);
    forget();
  };
}
