import { ROW_BATCH } from './invertedListTypes';

/** The geometry of the browser's inverted list. Everything counts from the newest end. */

/** Row `n` lies between `edges[n]` and `edges[n + 1]`. */
export type RowPlaces = { ids: readonly string[]; edges: readonly number[] };

/** Both ends are included. */
export type RowRange = { first: number; last: number };

/** The assumed height of a row that has never been drawn. */
const GUESSED_HEIGHT = 56;

/**
 * How far the reader has to scroll before other rows are drawn, in heights of the viewport. Drawing a few rows at once
 * costs little more than drawing one.
 */
const SLACK = 1 / 4;

export function placeRows(ids: readonly string[], heights: Map<string, number>, start: number): RowPlaces {
  const edges = [start];
  let edge = start;
  for (const id of ids) {
    edge += heights.get(id) ?? GUESSED_HEIGHT;
    edges.push(edge);
  }
  return { ids, edges };
}

/** The row at an offset, or the nearest one. */
function rowAt({ ids, edges }: RowPlaces, offset: number): number {
  const above = edges.findIndex((edge) => edge > offset);
  return Math.max(0, above < 0 ? ids.length - 1 : above - 1);
}

/**
 * How far the upper edge of the row at an offset has moved. The list scrolls by as much, so that this edge stays where
 * it is. If the row is gone, the next older one counts: rows are counted from the newest, at the bottom.
 */
export function shiftAt(before: RowPlaces, after: RowPlaces, offset: number): number {
  for (let index = rowAt(before, offset); index < before.ids.length; index += 1) {
    const now = after.ids.indexOf(before.ids[index] ?? '');
    if (now >= 0) return (after.edges[now + 1] ?? 0) - (before.edges[index + 1] ?? 0);
  }
  return 0;
}

const holds = (outer: RowRange, inner: RowRange) => outer.first <= inner.first && outer.last >= inner.last;

/** The rows to draw next: all that are in view, and a batch more of those around them. */
export function nextRange(
  places: RowPlaces,
  drawn: RowRange,
  offset: number,
  viewport: number,
  windowSize: number,
): RowRange {
  const around = (margin: number) => ({
    first: rowAt(places, offset - margin),
    last: rowAt(places, offset + viewport + margin),
  });
  const seen = around(0);
  if (seen.first > drawn.last || seen.last < drawn.first) return seen;
  const margin = (viewport * (windowSize - 1)) / 2;
  const slack = viewport * SLACK;
  if (holds(drawn, around(margin - slack)) && holds(around(margin + slack), drawn)) return drawn;
  const wanted = around(margin);
  return {
    first: Math.max(wanted.first, Math.min(seen.first, drawn.first - ROW_BATCH)),
    last: Math.min(wanted.last, Math.max(seen.last, drawn.last + ROW_BATCH)),
  };
}

/**
 * Finds the drawn rows in a list that has changed. Row 0 is the newest. If it was drawn, rows that are newer still are
 * drawn, too, unless there are more than `ROW_BATCH`.
 */
export function carriedRange(
  drawn: RowRange,
  before: readonly { id: string }[],
  after: readonly { id: string }[],
): RowRange {
  const ids = new Set(before.slice(drawn.first, drawn.last + 1).map(({ id }) => id));
  const first = after.findIndex(({ id }) => ids.has(id));
  if (first < 0) return { first: 0, last: drawn.last - drawn.first };
  const last = after.findLastIndex(({ id }) => ids.has(id));
  return { first: drawn.first === 0 && first <= ROW_BATCH ? 0 : first, last };
}
