/*
 * Shares one setting with the tree below: true at first, then whatever the system answers or
 * reports later.
 */
import { createContext, type ReactNode, useContext, useEffect, useState } from 'react';
import { askReducedMotion, watchReducedMotion } from '@/platform/screen/reducedMotion';

const ReducedMotion = createContext(true);

/** Tells by `useReducedMotion` whether the person wants less motion. Until the system has answered, nothing moves. */
export function MotionProvider({ children }: { children: ReactNode }) {
  const [reduced, setReduced] = useState(true);
  useEffect(() => {
    let waiting = true;
    // A reported change ends the waiting, so an older answer that arrives afterwards can't
    // overwrite it.
    const stop = watchReducedMotion((value) => {
      waiting = false;
      setReduced(value);
    });
    // If the question fails, the current value stays.
    askReducedMotion().then(
      (value) => {
        if (waiting) setReduced(value);
      },
      () => {},
    );
    return () => {
      waiting = false;
      stop();
    };
  }, []);
  return <ReducedMotion value={reduced}>{children}</ReducedMotion>;
}

export function useReducedMotion(): boolean {
  return useContext(ReducedMotion);
}
