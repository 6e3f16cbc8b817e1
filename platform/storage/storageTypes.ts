/** Texts by key. The methods have the names that the cloud and analytics clients expect of a storage. */
export interface KeyValueStore {
  /** Null when nothing is stored under the key. Fails when that can't be told. */
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  removeItem(key: string): Promise<void>;
}

/** Stands for a value that the device can't read right now. There may be one, so never treat this as no value. */
export const UNREADABLE = Symbol('unreadable');
export type Unreadable = typeof UNREADABLE;

/**
 * The phone's or the browser's own database, on which `DeviceStorage` is built. It fails whenever
 * something can't be read or written.
 */
export interface Disk extends KeyValueStore {
  keys(): Promise<string[]>;
  /** The values by key. Leaves out the keys that have none. */
  getItems(keys: readonly string[]): Promise<Map<string, string>>;
  /** Stores all of these values by key, or fails and stores none. */
  setItems(values: ReadonlyMap<string, string>): Promise<void>;
  removeItems(keys: readonly string[]): Promise<void>;
}

/**
 * The device's store, for values of up to several megabytes. Calls take effect in the order in which they were
 * made, whether or not anybody waits for them. The one that the application uses never fails, except in
 * `setItems`: see `lastingStorage.ts`.
 */
export interface DeviceStorage extends Omit<Disk, 'getItem' | 'keys' | 'getItems'> {
  getItem(key: string): Promise<string | null | Unreadable>;
  /** @param after keys of other values: the device never keeps this one without them */
  setItem(key: string, value: string, after?: readonly string[]): Promise<void>;
  /** @param after keys of the values that take its place: it stays until the device has them */
  removeItem(key: string, after?: readonly string[]): Promise<void>;
  keys(): Promise<string[] | Unreadable>;
  getItems(keys: readonly string[]): Promise<Map<string, string | Unreadable>>;
}

/** Fails where something can't be read. For callers that can do nothing else than begin again later. */
export function readable<Value>(read: Value | Unreadable): Value {
  if (read === UNREADABLE) throw new Error('STORAGE_UNREADABLE');
  return read as Value;
}

/** Null where something can't be read. For what may be missing without harm, such as a copy of what the server has. */
export const orNothing = <Value>(read: Value | Unreadable): Value | null =>
  read === UNREADABLE ? null : (read as Value);

/** The same store for code that doesn't know `UNREADABLE`. `instead` says what that code gets in its place. */
export const plainStore = (
  storage: DeviceStorage,
  instead: typeof readable | typeof orNothing,
): KeyValueStore => ({ ...storage, getItem: async (key) => instead(await storage.getItem(key)) });
