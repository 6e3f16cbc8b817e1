import { useState } from 'react';

/**
 * A draft that is only in memory, and empty again when `key` changes. Nothing is stored, so `enabled` is always false.
 * No screen uses this at present. The drafts of the dialogue are stored by `useDraft`.
 */
export function useWebDraft(key?: string | null) {
  const [draft, setDraft] = useState({ key, value: '' });
  if (draft.key !== key) setDraft({ key, value: '' });
  return {
    value: draft.key === key ? draft.value : '',
    set: (value: string) => setDraft({ key, value }),
    enabled: false,
    error: false,
  };
}
