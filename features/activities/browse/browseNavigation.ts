/** Indices into the `items` given to `browseNavigation`. `position` is -1 when no card may show. */
export type BrowseNavigation = { position: number; previous?: number; next?: number };

/**
 * Which card shows when the cursor is at `index`, and its neighbours. Cards that aren't `allowed` are passed over: the
 * next allowed one shows instead, or else the last.
 */
export function browseNavigation(
  items: readonly { key: string }[],
  index: number,
  allowed?: ReadonlySet<string>,
): BrowseNavigation {
  const places = items.flatMap(({ key }, place) => (!allowed || allowed.has(key) ? place : []));
  const ahead = places.findIndex((place) => place >= index);
  const at = ahead < 0 ? places.length - 1 : ahead;
  return { position: places[at] ?? -1, previous: places[at - 1], next: places[at + 1] };
}
