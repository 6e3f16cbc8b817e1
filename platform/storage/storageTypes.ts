/** Texts by key. The names are those that the cloud and analytics clients expect of a storage. */
export interface KeyValueStore {
  /** Null when nothing is stored under the key. Fails when that can't be told. */
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  removeItem(key: string): Promise<void>;
}

/** In place of what the device can't read right now. There may be something, so it is never taken for nothing. */
export const UNREADABLE = Symbol('unreadable');
export type Unreadable = typeof UNREADABLE;

/** What lies under the device's store. It fails whenever something can't be read or written. */
export interface Disk extends KeyValueStore {
  keys(): Promise<string[]>;
  /** By key, those that are there. */
  getItems(keys: readonly string[]): Promise<Map<string, string>>;
  /** Stores all of these values by key, or fails and stores none: for copies, which may be lost. */
  setItems(values: ReadonlyMap<string, string>): Promise<void>;
  removeItems(keys: readonly string[]): Promise<void>;
}

/**
 * The device's store, for values of up to several megabytes. Calls take effect in the order in which they
 * were made, whether or not anybody waits for them. That of the application never fails but for `setItems`: see
 * `lastingStorage.ts`.
 */
export interface DeviceStorage extends Omit<Disk, 'getItem' | 'keys' | 'getItems'> {
  getItem(key: string): Promise<string | null | Unreadable>;
  /** @param after keys of what it follows: the device never keeps it without these */
  setItem(key: string, value: string, after?: readonly string[]): Promise<void>;
  /** @param after keys of what takes its place: until the device has these, it keeps this */
  removeItem(key: string, after?: readonly string[]): Promise<void>;
  keys(): Promise<string[] | Unreadable>;
  getItems(keys: readonly string[]): Promise<Map<string, string | Unreadable>>;
}

/** Fails where something can't be read: for whoever can only begin anew later. */
export function readable<Value>(read: Value | Unreadable): Value {
  if (read === UNREADABLE) throw new Error('STORAGE_UNREADABLE');
  return read as Value;
}

/** For what may be missing without harm, such as a copy of what the server has. */
export const orNothing = <Value>(read: Value | Unreadable): Value | null =>
  read === UNREADABLE ? null : (read as Value);

/** The store for those who know nothing of `UNREADABLE`: they choose what stands for it. */
export const plainStore = (
  storage: DeviceStorage,
  instead: typeof readable | typeof orNothing,
): KeyValueStore => ({ ...storage, getItem: async (key) => instead(await storage.getItem(key)) });
