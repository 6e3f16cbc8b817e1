import type { CatalogueUpdate } from './types';

/**
 * What the server has changed in the catalogue. A module of its own, since the catalogue with its large texts isn't loaded
 * yet while somebody signs in: the update waits here for it.
 */
type Installed = { version: number; tag: string; update?: CatalogueUpdate };
const none: Installed = { version: -1, tag: '' };
let installed = none;
let takeOver: (update: CatalogueUpdate) => void = () => {};

export const currentCatalogueUpdate = () => installed.update;

/**
 * Takes over what the server sent, unless it is older than what is installed or the same. An update that
 * names an unknown collection fails and leaves everything as it was.
 */
export function installCatalogueUpdate(update?: CatalogueUpdate | null): void {
  if (!update || update.version < installed.version) return;
  const tag = update.tag ?? JSON.stringify(update);
  if (tag === installed.tag) return;
  takeOver(update);
  installed = { version: update.version, tag, update };
}

/** Only `liveCatalogue.ts` calls this. Its listener gets every update. */
export function onCatalogueUpdate(listener: typeof takeOver): void {
  takeOver = listener;
  if (!installed.update) return;
  try {
    listener(installed.update);
  } catch {
    // The update is forgotten. So the next snapshot from the server installs it again, and reports the error.
    installed = none;
  }
}
