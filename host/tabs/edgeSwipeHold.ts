import { createContext, useContext, useLayoutEffect } from 'react';

/** Tells the swipe from the edge whether another control is being held. Until it is let go, the swipe does nothing. */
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
