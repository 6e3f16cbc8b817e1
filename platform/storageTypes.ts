/** Texts by key. The names are those that the cloud and analytics clients expect of a storage. */
export interface KeyValueStore {
  /** Null when nothing is stored under the key. */
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  removeItem(key: string): Promise<void>;
}

/**
 * The device's store, for values of up to several megabytes. Calls take effect in the order in which they
 * were made, whether or not anybody waits for them. That of the application never fails but for `setItems`: see
 * `lastingStorage.ts`.
 */
export interface DeviceStorage extends KeyValueStore {
  keys(): Promise<string[]>;
  /** By key, those that are there. */
  getItems(keys: readonly string[]): Promise<Map<string, string>>;
  /** Stores all of these values by key, or fails and stores none: for copies, which may be lost. */
  setItems(values: ReadonlyMap<string, string>): Promise<void>;
  removeItems(keys: readonly string[]): Promise<void>;
}
