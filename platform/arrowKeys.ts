/** Tells of the keys to the left (-1) and to the right (1) until the returned function is called. Phones have none. */
export function watchArrowKeys(_press: (step: -1 | 1) => void): () => void {
  return () => {};
}
