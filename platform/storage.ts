import database from 'expo-sqlite/kv-store';
import { createTurns } from '@/domain/base/turns';
import type { DeviceStorage } from './storageTypes';

/** The database works on several threads: left to itself, the later of two writes may be overtaken. */
const inTurn = createTurns();

export const storage: DeviceStorage = {
  getItem: (key) => inTurn(() => database.getItem(key)),
  setItem: (key, value) => inTurn(() => database.setItem(key, value)),
  removeItem: (key) => inTurn(() => database.removeItem(key)),
  keys: () => inTurn(() => database.getAllKeys()),
  removeItems: (keys) => inTurn(() => database.multiRemove([...keys])),
};
