import { createStore, del, delMany, get, getMany, keys, set, setMany } from 'idb-keyval';
import { lastingStorage } from './lastingStorage';

// Where the browser keeps its storage from the page, opening it throws at once: `async` makes a refusal of that.
const database = createStore('brenta', 'values');

export const storage = lastingStorage({
  getItem: async (key) => (await get<string>(key, database)) ?? null,
  setItem: async (key, value) => set(key, value, database),
  removeItem: async (key) => del(key, database),
  keys: async () => keys<string>(database),
  getItems: async (wanted) => {
    const found = await getMany<string | undefined>([...wanted], database);
    return new Map(wanted.flatMap((key, place) => (found[place] === undefined ? [] : [[key, found[place]]])));
  },
  setItems: async (values) => setMany([...values], database),
  removeItems: async (removed) => delMany([...removed], database),
});
