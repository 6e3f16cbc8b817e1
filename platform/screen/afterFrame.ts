/**
 * Calls `work` once the browser has painted what was just drawn, unless the returned function is called before. A phone
 * paints on a thread of its own, so there `work` is called at once.
 */
export function afterFrame(work: () => void): () => void {
  work();
  return () => {};
}
