import { useSyncExternalStore } from 'react';
import { remembered } from '@/domain/base/remembered';
import type { CatalogueIndex } from '@/domain/catalogue/buildCatalogue';
import { currentCatalogue, onCatalogueChange } from '@/domain/catalogue/liveCatalogue';

export type Catalogue = CatalogueIndex & {
  /**
   * Runs a rule that looks into the live catalogue by itself: `catalogue.read(() => rule(state, now))`. Called
   * bare, it would be asked again only when its arguments change, and its answer would outlive an update.
   */
  read<Result>(rule: () => Result): Result;
};

const forScreens = remembered((index: CatalogueIndex): Catalogue => ({ ...index, read: (rule) => rule() }));
const snapshot = () => forScreens(currentCatalogue());

/** The live catalogue for a render: another object after every update from the server, and only then. */
export function useCatalogue(): Catalogue {
  return useSyncExternalStore(onCatalogueChange, snapshot);
}
