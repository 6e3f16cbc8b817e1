import { createTurns } from '@/domain/base/turns';
import { createWatchedState } from '@/domain/base/watchedState';
import { type DeviceStorage, type Disk, UNREADABLE, type Unreadable } from './storageTypes';

/**
 * Milliseconds until a refused write is tried again. At first it is `SOON`, since the disk may only be busy,
 * and the person isn't told yet.
 */
const SOON = 500;
const PAUSE = 5000;

/** "full": the device has no room. "closed": the browser denies the page its storage. */
export type StorageTrouble = 'full' | 'closed';

/** Why this device can't store anything at present, if that is so. Everything goes on in memory then. */
export const deviceRoom = createWatchedState<{ trouble?: StorageTrouble }>({});

const troubles = new Map<object, StorageTrouble>();

function tellRoom(storage: object, trouble: StorageTrouble | undefined): void {
  if (trouble) troubles.set(storage, trouble);
  else troubles.delete(storage);
  const [first] = troubles.values();
  deviceRoom.change({ trouble: first });
}

/**
 * Whether the browser denies the page its storage. Chromium and Firefox say so only in the text of the error, since
 * they give other errors the same name. A phone's keystore can also fail with the word "denied", but only for a moment.
 * Its error doesn't count here: it is no `DOMException`.
 */
function isClosed(error: unknown): boolean {
  if (typeof DOMException === 'undefined' || !(error instanceof DOMException)) return false;
  return error.name === 'SecurityError' || /denied|did not allow mutations/i.test(error.message);
}

const sizeOf = (value: string | Blob | null | undefined) =>
  typeof value === 'string' ? value.length : (value?.size ?? 0);

/**
 * Writes that never fail: what the disk refuses stays in memory, and is written as soon as there is room.
 *
 * Removals reach the disk in the order of the calls. Say somebody has sent a message and deleted it. The outbox has an
 * entry for each of the two, and removes first the message's, then the deletion's. If only the message's entry stayed
 * on the disk, the message would be sent again at the next start.
 *
 * @param put writes a value, or removes it when it is null
 * @param putAll writes all of these values or none. It is used when one of them must not be on the disk without others
 */
export function createLastingWrites<Value extends string | Blob>(
  put: (key: string, value: Value | null) => Promise<void>,
  putAll?: (values: ReadonlyMap<string, Value>) => Promise<void>,
) {
  /** By key, the values that are still to be written, in the order in which `write` was called. Null: a removal. */
  const unwritten = new Map<string, Value | null>();
  /** For each key in `unwritten`, the keys of the values that the disk has to have first (`after` in `write`). */
  const followed = new Map<string, readonly string[]>();
  const refused = new Set<string>();
  const inTurn = createTurns();
  let triesAgain = false;
  /** Whether a removal is waiting until the disk has the values that take the place of the removed one. */
  let removesLater = false;
  let trouble: StorageTrouble = 'full';

  /**
   * @param after keys of values that the disk has to have first, or at the same time. Until it has them, this value
   * isn't written. For a removal, the old value stays on the disk until then
   */
  async function write(key: string, value: Value | null, after: readonly string[] = []): Promise<void> {
    forget(key);
    unwritten.set(key, value);
    followed.set(key, after);
    if (value !== null) await attempt(key, value);
    else {
      await inTurn(removeAll);
      await takeRoom();
    }
    if (refused.size === 0) tellRoom(unwritten, undefined);
    tryLater();
  }

  /** Answers whether the disk has taken the value, or the removal. */
  async function attempt(key: string, value: Value | null): Promise<boolean> {
    const values = withFollowed(key);
    try {
      await (putAll && values.size > 1 ? putAll(values) : put(key, value));
      for (const [each, taken] of [...values, [key, value] as const]) {
        // If they differ, a newer value has come meanwhile, and is still to be written.
        if (unwritten.get(each) === taken) forget(each);
      }
      if (removesLater) void inTurn(removeAll);
      return true;
    } catch (error) {
      trouble = isClosed(error) ? 'closed' : 'full';
      if (unwritten.get(key) === value) refused.add(key);
      return false;
    }
  }

  /** The key's new value, with those that have to be written before it (`after` in `write`) and haven't been yet. */
  function withFollowed(key: string, found = new Map<string, Value>()): Map<string, Value> {
    const value = unwritten.get(key);
    if (value === undefined || value === null || found.has(key)) return found;
    found.set(key, value);
    for (const earlier of followed.get(key) ?? []) withFollowed(earlier, found);
    return found;
  }

  async function removeAll(): Promise<void> {
    let hasRoom = true;
    removesLater = false;
    for (const key of [...unwritten.keys()]) {
      if (unwritten.get(key) !== null) continue;
      if (followed.get(key)?.some((each) => unwritten.get(each) != null)) removesLater = true;
      else if (hasRoom) hasRoom = await attempt(key, null);
      else refused.add(key);
    }
  }

  function forget(key: string): void {
    unwritten.delete(key);
    followed.delete(key);
    refused.delete(key);
  }

  function tryLater(): void {
    if (triesAgain || refused.size === 0) return;
    triesAgain = true;
    setTimeout(tryAgain, troubles.has(unwritten) ? PAUSE : SOON);
  }

  /**
   * Writes what was refused, after removals have made room. The smallest comes first: a message still fits where a
   * copy of the dialogue doesn't.
   */
  async function takeRoom(): Promise<void> {
    const size = (key: string) => sizeOf(unwritten.get(key));
    for (const key of [...refused].sort((a, b) => size(a) - size(b))) {
      const value = unwritten.get(key) ?? null;
      if (value !== null && refused.has(key) && !(await attempt(key, value))) break;
    }
  }

  async function tryAgain(): Promise<void> {
    await inTurn(removeAll);
    await takeRoom();
    tellRoom(unwritten, refused.size > 0 ? trouble : undefined);
    triesAgain = false;
    tryLater();
  }

  return {
    write,
    /** By key, the values that count in place of what the disk has. Null stands for a removal. */
    unwritten: unwritten as ReadonlyMap<string, Value | null>,
    /**
     * Drops the value that still waits to be written for a key. Otherwise it would later overwrite what the caller
     * itself writes to the disk.
     */
    forget,
    isRefused: (key: string) => refused.has(key),
    /** Replaces a value that the disk has refused: this one is written in its place as soon as there is room. */
    hold: (key: string, value: Value) => void unwritten.set(key, value),
  };
}

/** Milliseconds to wait before each new attempt to read, since the device may only be busy. */
const BUSY = [50, 150, 500];

/** Reads from the disk, and again if that fails. Answers `nothing` where the browser denies the page its storage. */
export async function readPatiently<Value>(
  read: () => Promise<Value>,
  nothing: Value,
): Promise<Value | Unreadable> {
  for (const wait of [...BUSY, 0]) {
    try {
      return await read();
    } catch (error) {
      if (isClosed(error)) return nothing;
      if (wait) await new Promise((resolve) => setTimeout(resolve, wait));
    }
  }
  return UNREADABLE;
}

/** A storage that goes on working on a device that is full, and that says so when it can't read what it has. */
export function lastingStorage(disk: Disk): DeviceStorage {
  const { write, unwritten, forget } = createLastingWrites<string>(
    (key, value) => (value === null ? disk.removeItem(key) : disk.setItem(key, value)),
    disk.setItems,
  );

  async function getItem(key: string): Promise<string | null | Unreadable> {
    const newer = unwritten.get(key);
    return newer === undefined ? readPatiently(() => disk.getItem(key), null) : newer;
  }

  async function readAll(keys: readonly string[]): Promise<Map<string, string | Unreadable>> {
    try {
      return await disk.getItems(keys);
    } catch {
      // One damaged entry makes `disk.getItems` fail for all keys, so each key is read by itself.
      const read = await Promise.all(keys.map(async (key) => [key, await getItem(key)] as const));
      return new Map(read.filter((entry): entry is [string, string | Unreadable] => entry[1] !== null));
    }
  }

  return {
    getItem,
    setItem: write,
    removeItem: (key, after) => write(key, null, after),

    async keys() {
      const newer = new Map(unwritten);
      const stored = await readPatiently(disk.keys, []);
      if (stored === UNREADABLE) return UNREADABLE;
      const kept = stored.filter((key) => !newer.has(key));
      return [...kept, ...[...newer].flatMap(([key, value]) => (value === null ? [] : key))];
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
