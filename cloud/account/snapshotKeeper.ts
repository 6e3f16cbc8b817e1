import type { AccountSnapshot } from '@/cloud/client/accountSnapshot';
import { createTurns } from '@/domain/base/turns';
import type { DeviceStorage } from '@/platform/storageTypes';
import { serializeSnapshot, snapshotKey } from './snapshotCache';

const PAUSE = 250;

/**
 * Writes the device's copy of the account a moment after it was shown: that of an old pair has megabytes, and no
 * message should wait for them. Of several that follow each other quickly only the last is written.
 */
export function createSnapshotKeeper(storage: Pick<DeviceStorage, 'setItem'>, failed: () => void) {
  const inTurn = createTurns();
  let unwritten: AccountSnapshot | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  /** Writes at once what is waiting. Ends when nothing is being written any more. */
  function flush(): Promise<void> {
    clearTimeout(timer);
    timer = undefined;
    return inTurn(async () => {
      const snapshot = unwritten;
      unwritten = undefined;
      if (snapshot) await storage.setItem(snapshotKey(snapshot.profile.id), serializeSnapshot(snapshot));
    }).catch(failed);
  }

  return {
    keep(snapshot: AccountSnapshot): void {
      unwritten = snapshot;
      // Not begun anew: a lively dialogue would put it off for ever.
      timer ??= setTimeout(flush, PAUSE);
    },
    flush,
    /** What is waiting belongs to an account or a pair that this device has left. */
    discard(): void {
      unwritten = undefined;
    },
  };
}
