import { remembered } from './remembered';

type Item = { readonly id: string };

const places = remembered((items: readonly Item[]) => {
  const found = new Map<string, number>();
  for (const [place, { id }] of items.entries()) if (!found.has(id)) found.set(id, place);
  return found;
});

/** Up to this length, searching is quicker than building an index. */
const SHORT = 50;

/** The first item with this id. A long list gets an index, which is built once and serves every later call. */
export function byId<Found extends Item>(items: readonly Found[], id: string | undefined): Found | undefined {
  if (id === undefined) return undefined;
  const known = items.length > SHORT ? items[places(items).get(id) ?? -1] : undefined;
  // `inOneGo` changes lists in place, so the index may be outdated.
  return known?.id === id ? known : items.find((item) => item.id === id);
}
