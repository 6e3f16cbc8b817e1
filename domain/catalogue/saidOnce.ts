import { catalogueMaterial } from './liveCatalogue';

/** Keeps only the first of the items whose materials have the same text. The steps of role plays and stories do. */
export function saidOnce<Item>(
  items: readonly Item[],
  materialId: (item: Item) => string | undefined,
): Item[] {
  const said = new Set<string>();
  return items.filter((item) => {
    const text = catalogueMaterial(materialId(item) ?? '')?.prompt;
    if (text === undefined) return true;
    if (said.has(text)) return false;
    said.add(text);
    return true;
  });
}
