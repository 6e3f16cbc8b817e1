import database from 'expo-sqlite/kv-store';
import type { DeviceStorage } from './storageTypes';
import { createTurns } from './turns';

/** The database works on several threads: left to itself, the later of two writes may be overtaken. */
const inTurn = createTurns();

export const storage: DeviceStorage = {
  getItem: (key) => inTurn(() => database.getItem(key)),
  setItem: (key, value) => inTurn(() => database.setItem(key, value)),
  removeItem: (key) => inTurn(() => database.removeItem(key)),
  keys: () => inTurn(() => database.getAllKeys()),
  removeItems: (keys) => inTurn(() => database.multiRemove([...keys])),
};
