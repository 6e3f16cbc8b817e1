import type { Disk } from '@/platform/storage/storageTypes';

/** A device's storage for tests, empty or with what an earlier run left behind. */
export function memoryStorage(values: Record<string, string> = {}): Disk {
  const stored = new Map(Object.entries(values));
  return {
    getItem: async (key) => stored.get(key) ?? null,
    setItem: async (key, value) => void stored.set(key, value),
    removeItem: async (key) => void stored.delete(key),
    keys: async () => [...stored.keys()],
    getItems: async (keys) => new Map([...stored].filter(([key]) => keys.includes(key))),
    setItems: async (values) => {
      for (const [key, value] of values) stored.set(key, value);
    },
    removeItems: async (keys) => {
      for (const key of keys) stored.delete(key);
    },
  };
}
