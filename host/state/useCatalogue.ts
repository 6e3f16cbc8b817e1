import { useSyncExternalStore } from 'react';
import { remembered } from '@/domain/base/remembered';
import type { CatalogueIndex } from '@/domain/catalogue/buildCatalogue';
import { currentCatalogue, onCatalogueChange } from '@/domain/catalogue/liveCatalogue';

export type Catalogue = CatalogueIndex & {
  /**
   * Runs a rule that reads the live catalogue itself instead of getting it as an argument:
   * `catalogue.read(() => rule(state, now))`. Without `read`, the React Compiler would keep the rule's old result after
   * an update of the catalogue.
   */
  read<Result>(rule: () => Result): Result;
};

const forScreens = remembered((index: CatalogueIndex): Catalogue => ({ ...index, read: (rule) => rule() }));
const snapshot = () => forScreens(currentCatalogue());

/** The live catalogue for a render: another object after every update from the server, and only then. */
export function useCatalogue(): Catalogue {
  return useSyncExternalStore(onCatalogueChange, snapshot);
}
