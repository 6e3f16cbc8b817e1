import { catalogueMaterial } from './liveCatalogue';

/** Of several items whose materials have the same text, such as the steps of role plays, only the first one stays. */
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
