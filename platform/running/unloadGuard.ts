/**
 * A phone needs no such guard: nobody closes the application by mistake, and what it couldn't
 * write yet stays in its memory.
 */
export function guardUnload(): () => void {
  return () => {};
}
