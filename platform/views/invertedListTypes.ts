import type { ReactElement, Ref } from 'react';

/** In points. So close to the newest end, the reader counts as being there. */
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
  /** Near the newest end the list moves along to show what is added there. Anywhere else it stands still. */
  follows: boolean;
  /** How much of the list is drawn, in heights of the viewport. The viewport is in the middle of it. */
  windowSize: number;
  onScroll(metrics: ListMetrics): void;
  onViewport(height: number): void;
  onContent(height: number): void;
  /** The reader takes hold of the list: with a finger, or else with a wheel or a key. */
  onDrag(byFinger: boolean): void;
};
