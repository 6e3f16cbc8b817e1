import type { DeviceStorage } from '@/platform/storage/storageTypes';
import { type OnboardingDraft, onboardingDraftFrom } from './onboardingDraft';

type Storage = Pick<DeviceStorage, 'setItem' | 'removeItems'>;

/** Writes the onboarding's drafts one after the other, so that the newest one stays in the storage. */
export function createDraftWriter(storage: Storage) {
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

/** Held the draft of an early version, which worked without an account. Each start removes it. */
export const ONBOARDING_DRAFT_KEY = 'brenta-onboarding-draft-v1';

/** Writes the draft under `ONBOARDING_DRAFT_KEY`. Without one, or with one that can't be read again, the key goes. */
export function onboardingDraftStore(storage: Storage) {
  const drafts = createDraftWriter(storage);
  return {
    write(draft?: OnboardingDraft): Promise<void> {
      const usable = draft && onboardingDraftFrom(JSON.stringify(draft));
      return usable
        ? drafts.write(ONBOARDING_DRAFT_KEY, JSON.stringify(usable))
        : drafts.remove([ONBOARDING_DRAFT_KEY]);
    },
  };
}
