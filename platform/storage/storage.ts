import database from 'expo-sqlite/kv-store';
import { createTurns } from '@/domain/base/turns';
import { lastingStorage } from './lastingStorage';

/** The database works on several threads. Without turns, the later of two writes might be done first. */
const inTurn = createTurns();

export const storage = lastingStorage({
  getItem: (key) => inTurn(() => database.getItem(key)),
  setItem: (key, value) => inTurn(() => database.setItem(key, value)),
  removeItem: (key) => inTurn(() => database.removeItem(key)),
  keys: () => inTurn(() => database.getAllKeys()),
  getItems: (keys) =>
    inTurn(async () => {
      const found = await database.multiGet([...keys]);
      return new Map(found.filter((entry): entry is [string, string] => entry[1] !== null));
    }),
  setItems: (values) => inTurn(() => database.multiSet([...values])),
  removeItems: (keys) => inTurn(() => database.multiRemove([...keys])),
});
