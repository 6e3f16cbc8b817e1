import { createContext, type ReactNode, useContext, useEffect, useState } from 'react';
import { askReducedMotion, watchReducedMotion } from '@/platform/screen/reducedMotion';

const ReducedMotion = createContext(true);

/** Until the system has answered, and for good when it can't, nothing moves. */
export function MotionProvider({ children }: { children: ReactNode }) {
  const [reduced, setReduced] = useState(true);
  useEffect(() => {
    let waiting = true;
    const stop = watchReducedMotion((value) => {
      waiting = false;
      setReduced(value);
    });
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
