import { memoryStorage } from '@/platform/testing/memoryStorage';

// Both are empty at the start of a test file, and keep what its tests write.

const { keys, getItems, setItems, removeItems, ...values } = memoryStorage();
export const keyValueStore = {
  ...values,
  getItemSync: () => null,
  getAllKeys: keys,
  multiGet: async (wanted: string[]) => {
    const found = await getItems(wanted);
    return wanted.map((key) => [key, found.get(key) ?? null]);
  },
  multiSet: (entries: [string, string][]) => setItems(new Map(entries)),
  multiRemove: removeItems,
};

const secrets = memoryStorage();
export const secureStore = {
  getItemAsync: secrets.getItem,
  async setItemAsync(key: string, value: string) {
    if (!/^[\w.-]+$/.test(key)) throw new Error(`The secure store takes no key like ${key}`);
    await secrets.setItem(key, value);
  },
  deleteItemAsync: secrets.removeItem,
};
