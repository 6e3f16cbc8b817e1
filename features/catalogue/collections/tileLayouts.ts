import { cataloguePresentationConfig } from '@/features/activities/tiles/cataloguePresentationConfig';
import { activityTileTitle, activityTitleLines } from '@/features/activities/tiles/tileTitles';
import { lineWidth } from '@/ui/activity/cardText';
import { GROWTH } from '@/ui/tokens';

export const TILE_GAP = 10;

/** From this number of tiles on, a section that scrolls sideways has the button «Все», which opens them all. */
export const ALL_LINK_FROM = 5;

export const tileScale = (fontScale: number): number => Math.min(GROWTH.tile, Math.max(1, fontScale));

/**
 * The rows of the daily grid, with the leading collections first. A wide window has a single row. Otherwise the first
 * row has three tiles, and each further row two.
 */
export function dailyRows<Entry extends { id: string }>(entries: readonly Entry[], width: number): Entry[][] {
  const { dailyLeadingIds } = cataloguePresentationConfig;
  const ordered = [
    ...dailyLeadingIds.flatMap((leading) => entries.filter(({ id }) => id === leading)),
    ...entries.filter(({ id }) => !dailyLeadingIds.includes(id)),
  ];
  if (width >= 700) return [ordered];
  const rows = [ordered.slice(0, 3)];
  for (let start = 3; start < ordered.length; start += 2) rows.push(ordered.slice(start, start + 2));
  return rows;
}

/** The padding to the left and to the right of a tile's title, added up, and one point to spare. */
const TILE_PADDING = 27;

/**
 * Three tiles side by side have little room on a small phone. Returns the largest text size at which no line of their
 * titles has to be broken, and the width that each tile needs then.
 */
export function fitTitles(row: readonly { title: string }[], rowWidth: number, scale: number) {
  const lines = row.map(({ title }) => activityTileTitle(title).split('\n'));
  const widths = lines.map((both) => Math.max(...both.map((line) => lineWidth(line, 'manrope'))) * scale);
  const room = rowWidth - TILE_GAP * (row.length - 1) - TILE_PADDING * row.length;
  const textSize = Math.min(15, room / widths.reduce((sum, width) => sum + width, 0));
  return { textSize, minWidths: widths.map((width) => width * textSize + TILE_PADDING) };
}

/** Two rows of tiles with different widths, like the bricks of a wall. Both rows are equally long. */
export function brickRows<Item extends { title: string }>(items: readonly Item[], scale: number) {
  const upper = items.filter((_, place) => place % 2 === 0);
  const lower = items.filter((_, place) => place % 2 === 1);
  // With the same number of tiles in both rows, the gaps would lie one above the other.
  if (upper.length === lower.length && upper.length > 1) upper.push(...lower.splice(-1));

  const rows = [upper, lower]
    .filter((row) => row.length > 0)
    .map((row) => {
      const bricks = row.map((item, place) => ({ item, width: naturalWidth(item.title, place) * scale }));
      const filled = bricks.reduce((sum, { width }) => sum + width, 0);
      return { bricks, filled, gaps: TILE_GAP * (row.length - 1) };
    });
  const widest = Math.max(...rows.map(({ filled, gaps }) => filled + gaps));
  return rows.map(({ bricks, filled, gaps }) =>
    bricks.map(({ item, width }) => ({ item, width: (width * (widest - gaps)) / filled })),
  );
}

const naturalWidth = (title: string, place: number) =>
  Math.min(210, Math.max(136, 104 + 3 * activityTitleLines(title).length + (place % 2) * 14));
