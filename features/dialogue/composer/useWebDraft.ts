import { useState } from 'react';

/** One text for the present key, in memory only. It is not `enabled`: the dialogue keeps its drafts itself. */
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
