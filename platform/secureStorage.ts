import { deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store';
import type { KeyValueStore } from './storageTypes';

/** Small secrets such as the session: keys of Latin letters, digits, ".", "-" and "_", values of up to 2 KB. */
export const secureStorage: KeyValueStore = {
  getItem: (key) => getItemAsync(key),
  setItem: (key, value) => setItemAsync(key, value),
  removeItem: (key) => deleteItemAsync(key),
};
