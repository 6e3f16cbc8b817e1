import { useEffect, useState } from 'react';

const PATIENCE = 30_000;

const watchers = new Set<() => void>();

/** The root view of each window calls this at every touch. The answer `false` leaves the touch to the views inside. */
export function noteTouch(): false {
  for (const wake of watchers) wake();
  return false;
}

/** Whether nobody has touched the screen for a while. Decorations then stop moving, to save the battery. */
export function useAtRest(shown: boolean): boolean {
  const [rests, setRests] = useState(false);
  useEffect(() => {
    if (!shown) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const wake = () => {
      clearTimeout(timer);
      timer = setTimeout(() => setRests(true), PATIENCE);
      setRests(false);
    };
    wake();
    watchers.add(wake);
    return () => {
      clearTimeout(timer);
      watchers.delete(wake);
    };
  }, [shown]);
  return rests;
}
