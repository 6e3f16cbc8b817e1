import { del, delMany, get, getMany, keys, set, setMany } from 'idb-keyval';
import { browserDatabase } from './browserDatabase';
import { lastingStorage } from './lastingStorage';

const database = browserDatabase('brenta', 'values');

export const storage = lastingStorage({
  getItem: async (key) => (await get<string>(key, database)) ?? null,
  setItem: (key, value) => set(key, value, database),
  removeItem: (key) => del(key, database),
  keys: () => keys<string>(database),
  getItems: async (wanted) => {
    const found = await getMany<string | undefined>([...wanted], database);
    return new Map(wanted.flatMap((key, place) => (found[place] === undefined ? [] : [[key, found[place]]])));
  },
  setItems: (values) => setMany([...values], database),
  removeItems: (removed) => delMany([...removed], database),
});
