import { createContext, useContext, useLayoutEffect } from 'react';

/** Tells the swipe from the edge that the finger belongs to somebody else, or is free again. */
export const EdgeSwipeHold = createContext<((held: boolean) => void) | null>(null);

/** For a control at the edge with a slide of its own: while it is held, the screen stays where it is. */
export function useEdgeSwipeHold(held: boolean): void {
  const hold = useContext(EdgeSwipeHold);
  useLayoutEffect(() => {
    if (!held || !hold) return;
    hold(true);
    return () => hold(false);
  }, [held, hold]);
}
