import { useEffect, useState } from 'react';

const PATIENCE = 30_000;

const watchers = new Set<() => void>();

/** Notes every touch in a window: its root asks this whether to become the responder. It never does. */
export function noteTouch(): false {
  for (const wake of watchers) wake();
  return false;
}

/** Nobody has touched the screen for a while: what moves only for show would drain the battery for nobody. */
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
