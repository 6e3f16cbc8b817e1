import { createStore, type UseStore } from 'idb-keyval';

/**
 * A store in a database of the browser. Without `indexedDB` it fails with the error that a browser gives when it denies
 * the page its storage, so that both are handled alike.
 */
export function browserDatabase(name: string, store: string): UseStore {
  const use = createStore(name, store);
  return async (mode, work) => {
    if (!globalThis.indexedDB) throw new DOMException('There is no database', 'SecurityError');
    return use(mode, work);
  };
}
