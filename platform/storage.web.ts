import { createStore, del, delMany, get, keys, set } from 'idb-keyval';
import type { DeviceStorage } from './storageTypes';

const database = createStore('brenta', 'values');

export const storage: DeviceStorage = {
  getItem: async (key) => (await get<string>(key, database)) ?? null,
  setItem: (key, value) => set(key, value, database),
  removeItem: (key) => del(key, database),
  keys: () => keys<string>(database),
  removeItems: (removed) => delMany([...removed], database),
};
