import { createTurns } from '@/domain/base/turns';
import type { AccountSnapshot } from '@/domain/records/account';
import type { OtherWindows } from '@/platform/storage/openWindows';
import { type DeviceStorage, readable } from '@/platform/storage/storageTypes';
import { type StoredSnapshot, snapshotKey, snapshotTexts, storedSnapshot } from './snapshotCache';

const PAUSE = 250;

/**
 * Writes the device's copy of the account a moment after the account was shown. The copy of an old pair has megabytes,
 * so writing is throttled: of several snapshots in quick succession only the last is written, and of that only what has
 * changed.
 */
export function createSnapshotKeeper(
  storage: DeviceStorage,
  failed: () => void,
  windows?: OtherWindows,
  takeEarly?: (userId: string) => Promise<StoredSnapshot> | undefined,
) {
  const inOwnTurn = createTurns();
  /** Does the work under a lock that all windows of the browser share. Otherwise two of them could mix their copies. */
  const inTurn = <Result>(work: () => Promise<Result>): Promise<Result> =>
    inOwnTurn(() => (windows ? windows.alone('account-cache', work) : work()));
  let unwritten: AccountSnapshot | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** By key, the stored texts of the user whose copy was read last. Only what differs from them has to be written. */
  let written = new Map<string, string>();

  /** Writes at once what is waiting. Ends when nothing is being written any more. */
  function flush(): Promise<void> {
    clearTimeout(timer);
    timer = undefined;
    return inTurn(async () => {
      const snapshot = unwritten;
      unwritten = undefined;
      if (snapshot) await write(snapshotTexts(snapshot), snapshotKey(snapshot.profile.id));
    }).catch(failed);
  }

  async function write(texts: Map<string, string>, entry: string): Promise<void> {
    // Another window has written since. It isn't known which sections, so all are written.
    if (windows && (await storage.getItem(entry)) !== written.get(entry)) written = new Map();
    const changed = new Map([...texts].filter(([key, text]) => written.get(key) !== text));
    const left = [...written.keys()].filter((key) => !texts.has(key));
    await storage.setItems(changed);
    written = texts;
    // What is left over are mostly sections of a former pair.
    if (left.length > 0) await storage.removeItems(left);
  }

  /**
   * The copy that was read while the application was starting. It counts only if no window has written a newer one
   * since.
   */
  async function earlyCopy(userId: string): Promise<StoredSnapshot | undefined> {
    const early = await takeEarly?.(userId);
    const entry = snapshotKey(userId);
    return early?.snapshot && (await storage.getItem(entry)) === early.texts.get(entry) ? early : undefined;
  }

  return {
    /** Reads this user's account as it was last stored. After that, only what differs from it is written. */
    read: (userId: string): Promise<AccountSnapshot | undefined> =>
      inTurn(async () => {
        const { texts, snapshot } = (await earlyCopy(userId)) ?? (await storedSnapshot(storage, userId));
        written = texts;
        return snapshot;
      }),
    keep(snapshot: AccountSnapshot): void {
      unwritten = snapshot;
      // A running timer isn't restarted: a lively dialogue would put the write off for ever.
      timer ??= setTimeout(flush, PAUSE);
    },
    flush,
    /** Drops the write that is waiting: it belongs to an account or a pair that this device has left. */
    discard(): void {
      unwritten = undefined;
    },
    remove: (userId: string): Promise<void> =>
      inTurn(async () => {
        written = new Map();
        const stored = readable(await storage.keys());
        await storage.removeItems(stored.filter((key) => key.startsWith(snapshotKey(userId))));
      }).catch(failed),
  };
}
