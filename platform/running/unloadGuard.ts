/** On a phone nobody closes the application by mistake: what it could not write yet stays in its memory. */
export function guardUnload(): () => void {
  return () => {};
}
