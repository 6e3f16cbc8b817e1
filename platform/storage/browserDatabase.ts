import { createStore, type UseStore } from 'idb-keyval';

/** A store in a database of the browser. One that has none at all refuses like one that keeps nothing of this page. */
export function browserDatabase(name: string, store: string): UseStore {
  const use = createStore(name, store);
  return async (mode, work) => {
    if (!globalThis.indexedDB) throw new DOMException('There is no database', 'SecurityError');
    return use(mode, work);
  };
}
