import { del, get, set } from 'idb-keyval';
import { browserDatabase } from './browserDatabase';
import type { KeyValueStore } from './storageTypes';

/** A browser has nothing safer than its database. Its own one, so that no listing of `storage` shows secrets. */
const database = browserDatabase('brenta-secure', 'values');

/** The phone refuses other keys. Refusing them here too brings such a mistake to light in the browser. */
async function checked(key: string): Promise<string> {
  if (!/^[\w.-]+$/.test(key)) throw new Error(`The secure storage does not take the key "${key}".`);
  return key;
}

export const secureStorage: KeyValueStore = {
  getItem: async (key) => (await get<string>(await checked(key), database)) ?? null,
  setItem: async (key, value) => set(await checked(key), value, database),
  removeItem: async (key) => del(await checked(key), database),
};
