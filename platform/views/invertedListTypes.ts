import type { ReactElement, Ref } from 'react';

/** In points. Within this distance from its newest end, the list treats the reader as being at that end. */
export const NEAR_NEWEST = 80;
/** How many rows are drawn at first, and how many more at a time. */
export const FIRST_ROWS = 8;
export const ROW_BATCH = 6;

/** Offsets count from the newest end, which is at the bottom. */
export type ListMetrics = { offset: number; viewport: number; content: number };

export type InvertedListHandle = {
  scrollToOffset(offset: number, animated: boolean): void;
  /** The offset of a row's upper edge: a guess for as long as the row isn't drawn. */
  topOf(index: number): { offset: number; exact: boolean };
};

export type InvertedListProps<Row extends { id: string }> = {
  ref?: Ref<InvertedListHandle>;
  testID?: string;
  /** The newest first. */
  rows: readonly Row[];
  renderRow(row: Row, index: number): ReactElement;
  /** Below the newest row. */
  footer?: ReactElement;
  empty?: ReactElement;
  /** As seen on the screen: `bottom` is below the newest row. */
  padding: { top: number; bottom: number; sides: number };
  /** Whether the list scrolls to rows that are added at its newest end, while the reader is near that end. */
  follows: boolean;
  /** How much of the list is drawn, in heights of the viewport. The viewport is in the middle of it. */
  windowSize: number;
  onScroll(metrics: ListMetrics): void;
  onViewport(height: number): void;
  onContent(height: number): void;
  /** The reader takes hold of the list: with a finger, or else with a wheel or a key. */
  onDrag(byFinger: boolean): void;
};
