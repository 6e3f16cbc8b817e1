import { deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store';
import type { KeyValueStore } from './storageTypes';

/**
 * Small secrets such as the session: keys of Latin letters, digits, ".", "-" and "_", values of up to 2 KB.
 *
 * Android reports a value as stored even when the disk was full; only a removal fails then. Both write the whole file, so
 * a removal after each value shows whether it was stored.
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
