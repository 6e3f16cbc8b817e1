type Point = { x: number; y: number };

export type FingerWatch = {
  start(point: Point): void;
  /** Without a point when there are several. */
  move(point?: Point): void;
  end(): void;
};

/** The phone puts the keyboard away by itself when a scroll view is dragged. */
export const scrollDismissMode: 'on-drag' | 'none' = 'on-drag';

/** Follows the fingers on the page until the returned function is called. */
export function watchFinger(_watch: FingerWatch): () => void {
  return () => {};
}
