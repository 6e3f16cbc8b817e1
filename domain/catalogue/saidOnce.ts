import { catalogueMaterial } from './liveCatalogue';

/** The first of all materials that say the same: the steps of role plays and stories share their texts. */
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
