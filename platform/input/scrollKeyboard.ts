type Point = { x: number; y: number };

export type FingerWatch = {
  start(point: Point): void;
  /** Without a point when there are several fingers. */
  move(point?: Point): void;
  end(): void;
};

/** The phone puts the keyboard away by itself when a scroll view is dragged. */
export const scrollDismissMode: 'on-drag' | 'none' = 'on-drag';

/**
 * Reports how a finger moves on a browser's page, so that a drag can close the keyboard, until the returned function is
 * called. A phone needs no such help.
 */
export function watchFinger(_watch: FingerWatch): () => void {
  return () => {};
}
