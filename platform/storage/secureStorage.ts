import { deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store';
import type { KeyValueStore } from './storageTypes';

/**
 * What was read or written since the start. Nothing else writes secrets, so it stays true.
 *
 * While Android's keystore doesn't answer, the library believes that its key is lost, and removes each value that it is
 * asked for. So it is asked for a value only once, however long the answer takes.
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

/**
 * The keys that a full phone couldn't remove from its disk. The library takes them for removed, so it would do nothing
 * when asked again. So `removeItem` gives such a key a new value before it tries once more.
 */
const refused = new Set<string>();

/**
 * Small secrets such as the session: keys of Latin letters, digits, ".", "-" and "_", values of up to 2 KB.
 *
 * On a full disk, Android reports a value as stored though it wasn't, but fails to remove one. So after each value,
 * `setItem` writes and removes another entry of the same file: if that fails, the value wasn't stored either.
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
