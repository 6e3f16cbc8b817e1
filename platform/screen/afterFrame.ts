/**
 * Calls `work` once what has just been drawn is on the screen, unless the returned function is called before. A phone
 * draws on a thread of its own, and there is nothing to wait for.
 */
export function afterFrame(work: () => void): () => void {
  work();
  return () => {};
}
