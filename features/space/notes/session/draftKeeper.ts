import {
  type NoteDraft,
  noteDraftKey,
  type SubmittedMark,
  writeNoteDraft,
} from '@/features/space/notes/drafts/noteDraft';
import type { DeviceValues } from '@/store/storeContext';

/** A debounce in ms: the draft is written to the device after such a pause in typing. */
const WRITING_PAUSE = 350;

/**
 * Keeps on the device what the editor has not saved yet.
 *
 * @param unsaved whether the editor opens with a draft that has not been saved
 */
export function createDraftKeeper(
  scope: DeviceValues,
  firstKey: string,
  current: () => NoteDraft,
  unsaved: boolean,
) {
  let key = firstKey;
  let dirty = unsaved;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function write(text: string | null): void {
    clearTimeout(timer);
    if ((scope.get(key) ?? null) !== text) scope.set(key, text);
  }

  function flush(): void {
    if (dirty) write(writeNoteDraft(current()));
  }

  return {
    isDirty: () => dirty,
    flush,
    changed(): void {
      dirty = true;
      clearTimeout(timer);
      timer = setTimeout(flush, WRITING_PAUSE);
    },
    /** Saves the note. Its draft stays, marked, until the pair's state shows the note: see `useSavedNoteDrafts`. */
    submit(mark: SubmittedMark, save: () => void): void {
      write(writeNoteDraft(current(), mark));
      save();
      dirty = false;
      // The note is a stored one by now. Under the key of new notes, a later draft would come back as a second note.
      key = noteDraftKey(mark.id, true);
    },
    clear(): void {
      dirty = false;
      write(null);
    },
  };
}
