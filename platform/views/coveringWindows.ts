import { type Dispatch, type SetStateAction, useLayoutEffect, useState } from 'react';
import { useLatest } from '@/platform/running/useLatest';

/** How a window makes way when something else needs the screen. Whoever opens a window gives it these functions. */
export type MakesWay = {
  /** Closes it at once, and asks nothing: what is unsaved there has to be kept as a draft. */
  onPutAway: () => void;
  /** Opens it again, once the person leaves what it has made way for. */
  onReturn?: () => void;
};

/** The open windows, the lowest first. */
const open: (() => MakesWay)[] = [];
const listeners = new Set<() => void>();

function tell(): void {
  for (const listener of [...listeners]) listener();
}

/** Windows that were told to make way, and haven't gone from the screen yet. */
const leaving = new WeakSet<() => MakesWay>();

type Place<T> = { read: () => T; go: (to: T) => void };

/** Where somebody is, by name: which sheet is open in a window, say, or which card lies on top. */
const places = new Map<string, Place<unknown>>();
/**
 * Where somebody was in windows that are opening again, by name: `usePlace` begins there. It is forgotten after
 * `OPENING`, so that a later window of the same kind begins anew.
 */
let awaited = new Map<string, unknown>();
const OPENING = 5000;
/** For each field or game, a function that tells whether somebody is in the middle of it. */
const unfinished = new Set<() => boolean>();
/**
 * Whether the person has tapped a notification, and the windows that were closed for it have opened again. If so, they
 * also open again after the next one, even if nothing in them is `unfinished`.
 */
let cameBack = false;

function goBackTo(left: ReadonlyMap<string, unknown>): void {
  // A copy, since the timer of an earlier call clears its own map.
  const opening = new Map(awaited);
  awaited = opening;
  cameBack = true;
  setTimeout(() => {
    opening.clear();
    cameBack &&= open.length > 0;
  }, OPENING);
  for (const [name, place] of left) {
    const there = places.get(name);
    if (there) there.go(place);
    else opening.set(name, place);
  }
}

/**
 * The windows that lie over the application's pages. On a phone they cover every page, so they have to be closed before
 * another page can be seen.
 */
export const coveringWindows = {
  any: () => open.length > 0,

  subscribe(listener: () => void): () => void {
    listeners.add(listener);
    return () => {
      listeners.delete(listener);
    };
  },

  /**
   * Closes all windows, so that the screen is free. Returns functions that later open again those that can come back.
   *
   * @param interrupts if true, and the person is in the middle of something, the windows open again at the same place
   */
  putAway(interrupts = false): (() => void)[] {
    const closed = open.filter((window) => !leaving.has(window)).reverse();
    awaited.clear();
    const ways: (() => void)[] = [];
    if (interrupts && closed.length > 0 && (cameBack || [...unfinished].some((read) => read()))) {
      const left = new Map([...places].map(([name, { read }]) => [name, read()]));
      ways.push(() => goBackTo(left));
    }
    for (const window of closed) {
      leaving.add(window);
      const { onPutAway, onReturn } = window();
      onPutAway();
      if (onReturn) ways.push(onReturn);
    }
    return ways;
  },
};

/** Registers a window in `coveringWindows`, for as long as the calling component is mounted. */
export function useCoveringWindow(way: MakesWay): void {
  const latest = useLatest(() => way);
  useLayoutEffect(() => {
    open.push(latest);
    tell();
    return () => {
      open.splice(open.indexOf(latest), 1);
      cameBack &&= open.length > 0;
      tell();
    };
  }, [latest]);
}

/**
 * While `busy` answers true, somebody is in the middle of something in a window. If the window has to make
 * way then, it opens again later.
 */
export function useUnfinished(busy: () => boolean): void {
  const latest = useLatest(busy);
  useLayoutEffect(() => {
    unfinished.add(latest);
    return () => {
      unfinished.delete(latest);
    };
  }, [latest]);
}

/**
 * Like `usePlace`, for a place in a window that isn't the state of a component: `place` reads and sets it. Returns a
 * function that ends this.
 */
export function keepPlace<T>(name: string, place: Place<T>): () => void {
  const kept = place as Place<unknown>;
  places.set(name, kept);
  return () => {
    if (places.get(name) === kept) places.delete(name);
  };
}

/**
 * `useState` for where somebody is in a window. If an interruption closes the window while they are in the middle of
 * something, the state is the same when it opens again. A text that they were writing is kept as a draft, and not here.
 */
export function usePlace<T>(name: string, initial: T | (() => T)): [T, Dispatch<SetStateAction<T>>] {
  const [place, go] = useState<T>(() => {
    if (awaited.has(name)) return awaited.get(name) as T;
    return initial instanceof Function ? initial() : initial;
  });
  const read = useLatest(() => place);
  useLayoutEffect(() => {
    awaited.delete(name);
    return keepPlace<T>(name, { read, go: (to) => go(() => to) });
  }, [name, read]);
  return [place, go];
}
