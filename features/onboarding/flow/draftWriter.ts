import type { DeviceStorage } from '@/platform/storage/storageTypes';

/** Writes the onboarding's drafts one after the other, so that the newest one stays in the storage. */
export function createDraftWriter(storage: Pick<DeviceStorage, 'setItem' | 'removeItems'>) {
  let last: Promise<void> = Promise.resolve();
  let newest: { key: string; draft: string; written: Promise<void> } | undefined;

  function next(work: () => Promise<void>): Promise<void> {
    const done = last.then(work);
    last = done.catch(() => {
      newest = undefined;
    });
    return done;
  }

  return {
    /** Ends when the draft is stored. A draft that is stored already, or just being written, isn't written again. */
    write(key: string, draft: string): Promise<void> {
      if (newest?.key !== key || newest.draft !== draft) {
        newest = { key, draft, written: next(() => storage.setItem(key, draft)) };
      }
      return newest.written;
    },

    remove(keys: readonly string[]): Promise<void> {
      newest = undefined;
      return next(() => storage.removeItems(keys));
    },
  };
}
