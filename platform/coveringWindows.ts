import { useLayoutEffect } from 'react';
import { useLatest } from './useLatest';

/** For every window: whoever opens one says how it makes way when something else needs the screen. */
export type MakesWay = {
  /** Closes it at once, and asks nothing: what is unsaved there has to be kept as a draft. */
  onPutAway: () => void;
  /** Opens it again, once the person leaves what it has made way for. */
  onReturn?: () => void;
};

/** The lowest first. */
const open: (() => MakesWay)[] = [];
const listeners = new Set<() => void>();

function tell(): void {
  for (const listener of [...listeners]) listener();
}

/** All that lies over the pages. On a phone a window lies over everything, wherever it was opened. */
export const coveringWindows = {
  any: () => open.length > 0,

  subscribe(listener: () => void): () => void {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },

  /** Frees the screen. Answers how those come back that should. */
  putAway(): (() => void)[] {
    return [...open].reverse().flatMap((read) => {
      const { onPutAway, onReturn } = read();
      onPutAway();
      return onReturn ?? [];
    });
  },
};

/** Counts among them for as long as the calling component is mounted. */
export function useCoveringWindow(way: MakesWay): void {
  const latest = useLatest(() => way);
  useLayoutEffect(() => {
    open.push(latest);
    tell();
    return () => {
      open.splice(open.indexOf(latest), 1);
      tell();
    };
  }, [latest]);
}
