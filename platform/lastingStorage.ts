import { createWatchedState } from '@/domain/base/watchedState';
import type { DeviceStorage, KeyValueStore } from './storageTypes';

const PAUSE = 5000;
const SECOND_TRY = 100;

/** "closed" is a browser that keeps nothing of this page. */
export type StorageTrouble = 'full' | 'closed';

/** Why this device doesn't keep what it is given, while that is so. Everything goes on in memory then. */
export const deviceRoom = createWatchedState<{ trouble?: StorageTrouble }>({});

const troubles = new Map<object, StorageTrouble>();

function tellRoom(storage: object, trouble: StorageTrouble | undefined): void {
  if (trouble) troubles.set(storage, trouble);
  else troubles.delete(storage);
  const [first] = troubles.values();
  deviceRoom.change({ trouble: first });
}

const sizeOf = (value: string | Blob | null | undefined) =>
  typeof value === 'string' ? value.length : (value?.size ?? 0);

/**
 * Writes that never fail: what the disk refuses stays in memory, and is written as soon as there is room.
 *
 * @param put writes a value, or removes it when it is null
 */
export function createLastingWrites<Value extends string | Blob>(
  put: (key: string, value: Value | null) => Promise<void>,
) {
  /** What the disk may not have yet. */
  const unwritten = new Map<string, Value | null>();
  const refused = new Set<string>();
  let triesAgain = false;
  let trouble: StorageTrouble = 'full';

  async function write(key: string, value: Value | null): Promise<void> {
    unwritten.set(key, value);
    try {
      await put(key, value);
      if (unwritten.get(key) === value) forget(key);
    } catch (error) {
      trouble = (error as Error)?.name === 'SecurityError' ? 'closed' : 'full';
      // Otherwise something newer is on its way.
      if (unwritten.get(key) === value) refused.add(key);
    }
    tellRoom(unwritten, refused.size > 0 ? trouble : undefined);
    tryLater();
  }

  function forget(key: string): void {
    unwritten.delete(key);
    refused.delete(key);
  }

  function tryLater(): void {
    if (triesAgain || refused.size === 0) return;
    triesAgain = true;
    setTimeout(tryAgain, PAUSE);
  }

  /** The smallest first: a message still fits where a copy of the dialogue doesn't, and removals make room. */
  async function tryAgain(): Promise<void> {
    const size = (key: string) => sizeOf(unwritten.get(key));
    for (const key of [...refused].sort((a, b) => size(a) - size(b))) {
      if (!refused.has(key)) continue;
      await write(key, unwritten.get(key) ?? null);
      if (refused.has(key)) break;
    }
    triesAgain = false;
    tryLater();
  }

  return {
    write,
    /** Values by key that count in place of what the disk has. */
    unwritten: unwritten as ReadonlyMap<string, Value | null>,
    /** Something else takes the place of what was to be written. */
    forget,
    isRefused: (key: string) => refused.has(key),
    /** Keeps another value in place of one that was refused. */
    hold: (key: string, value: Value) => void unwritten.set(key, value),
  };
}

/** An entry that can't be read counts as none. A device that is only busy answers at the second try. */
export async function readEntry(store: Pick<KeyValueStore, 'getItem'>, key: string): Promise<string | null> {
  try {
    return await store.getItem(key);
  } catch {
    await new Promise((resolve) => setTimeout(resolve, SECOND_TRY));
    return store.getItem(key).catch(() => null);
  }
}

export type LastingStorage = DeviceStorage & {
  /**
   * Hands over every value that is stored. Unlike all else here it fails where the disk can't be read: for whoever removes
   * what no value names.
   */
  eachValue(take: (value: string) => void): Promise<void>;
};

/** A storage that goes on working on a device that is full, or that can't read what it has. */
export function lastingStorage(disk: DeviceStorage): LastingStorage {
  const { write, unwritten, forget } = createLastingWrites<string>((key, value) =>
    value === null ? disk.removeItem(key) : disk.setItem(key, value),
  );

  async function readAll(keys: readonly string[]): Promise<Map<string, string>> {
    try {
      return await disk.getItems(keys);
    } catch {
      const read = await Promise.all(keys.map(async (key) => [key, await readEntry(disk, key)] as const));
      return new Map(read.filter((entry): entry is [string, string] => entry[1] !== null));
    }
  }

  return {
    getItem: async (key) => unwritten.get(key) ?? (unwritten.has(key) ? null : readEntry(disk, key)),
    setItem: write,
    removeItem: (key) => write(key, null),

    async keys() {
      const newer = new Map(unwritten);
      const stored = await disk.keys().catch(() => []);
      const kept = stored.filter((key) => !newer.has(key));
      return [...kept, ...[...newer].flatMap(([key, value]) => (value === null ? [] : key))];
    },

    async eachValue(take) {
      for (const key of await disk.keys()) take((await disk.getItem(key)) ?? '');
      for (const value of unwritten.values()) take(value ?? '');
    },

    async getItems(keys) {
      const newer = new Map(unwritten);
      const found = await readAll(keys);
      for (const key of keys) {
        const value = newer.get(key);
        if (value === null) found.delete(key);
        else if (value !== undefined) found.set(key, value);
      }
      return found;
    },

    async setItems(values) {
      for (const key of values.keys()) forget(key);
      await disk.setItems(values);
    },

    async removeItems(keys) {
      for (const key of keys) forget(key);
      try {
        await disk.removeItems(keys);
      } catch {
        await Promise.all(keys.map((key) => write(key, null)));
      }
    },
  };
}
