import { memoryStorage } from '@/platform/testing/memoryStorage';

// Both are empty at the start of a test file, and keep what its tests write.

const { keys, removeItems, ...values } = memoryStorage();
export const keyValueStore = { ...values, getAllKeys: keys, multiRemove: removeItems };

const secrets = memoryStorage();
export const secureStore = {
  getItemAsync: secrets.getItem,
  async setItemAsync(key: string, value: string) {
    if (!/^[\w.-]+$/.test(key)) throw new Error(`The secure store takes no key like ${key}`);
    await secrets.setItem(key, value);
  },
  deleteItemAsync: secrets.removeItem,
};
