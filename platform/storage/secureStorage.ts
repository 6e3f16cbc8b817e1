import { deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store';
import type { KeyValueStore } from './storageTypes';

/**
 * What was read or written since the start, when nobody else writes here. While Android's keystore doesn't answer, the library takes
 * its key for lost and removes the value that it is asked for: so it is asked once, however long that takes. Another question
 * would only wait behind the first.
 */
const known = new Map<string, Promise<string | null>>();

function read(key: string): Promise<string | null> {
  const reading = getItemAsync(key);
  known.set(key, reading);
  const forget = () => {
    if (known.get(key) === reading) known.delete(key);
  };
  reading.then((value) => value ?? forget(), forget);
  return reading;
}

/** What a full phone didn't remove from its disk. It has forgotten these values all the same, and would remove nothing the next time. */
const refused = new Set<string>();

/**
 * Small secrets such as the session: keys of Latin letters, digits, ".", "-" and "_", values of up to 2 KB.
 *
 * Android reports a value as stored even when the disk was full; only a removal fails then. Both write the whole file, so
 * a removal after each value shows whether it was stored.
 */
export const secureStorage: KeyValueStore = {
  getItem: (key) => known.get(key) ?? read(key),
  async setItem(key, value) {
    await setItemAsync(key, value);
    const removed = `${key}.written`;
    await setItemAsync(removed, '1');
    await deleteItemAsync(removed);
    known.set(key, Promise.resolve(value));
  },
  async removeItem(key) {
    try {
      if (refused.has(key)) await setItemAsync(key, '');
      refused.add(key);
      await deleteItemAsync(key);
      refused.delete(key);
    } finally {
      known.delete(key);
    }
  },
};
