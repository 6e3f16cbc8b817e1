import { createContext, useContext, useLayoutEffect } from 'react';

/** Tells the swipe from the edge whether another control is being held. Until it is let go, the swipe does nothing. */
export const EdgeSwipeHold = createContext<((held: boolean) => void) | null>(null);

/**
 * For a control on which a finger slides, such as the microphone: while it is held, the swipe from the edge does
 * nothing.
 */
export function useEdgeSwipeHold(held: boolean): void {
  const hold = useContext(EdgeSwipeHold);
  useLayoutEffect(() => {
    if (!held || !hold) return;
    hold(true);
    return () => hold(false);
  }, [held, hold]);
}
