import { deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store';
import type { KeyValueStore } from './storageTypes';

/**
 * Small secrets such as the session: keys of Latin letters, digits, ".", "-" and "_", values of up to 2 KB.
 *
 * Android says that a value is stored also when the disk was full. It writes everything together, and of a removal it
 * tells the truth: so something is removed after each value.
 */
export const secureStorage: KeyValueStore = {
  getItem: (key) => getItemAsync(key),
  async setItem(key, value) {
    await setItemAsync(key, value);
    const removed = `${key}.written`;
    await setItemAsync(removed, '1');
    await deleteItemAsync(removed);
  },
  removeItem: (key) => deleteItemAsync(key),
};
