import { del, get, set } from 'idb-keyval';
import { browserDatabase } from './browserDatabase';
import type { KeyValueStore } from './storageTypes';

/** A browser has nothing safer than its database. Secrets have one of their own, so that `storage` never lists them. */
const database = browserDatabase('brenta-secure', 'values');

/** A phone takes only keys of Latin letters, digits, ".", "-" and "_". This check refuses others in a browser too. */
async function checked(key: string): Promise<string> {
  if (!/^[\w.-]+$/.test(key)) throw new Error(`The secure storage does not take the key "${key}".`);
  return key;
}

export const secureStorage: KeyValueStore = {
  getItem: async (key) => (await get<string>(await checked(key), database)) ?? null,
  setItem: async (key, value) => set(await checked(key), value, database),
  removeItem: async (key) => del(await checked(key), database),
};
