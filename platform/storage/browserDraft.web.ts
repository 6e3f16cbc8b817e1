export function readBrowserDraft(key: string | null | undefined): unknown {
  try {
    return key ? (JSON.parse(localStorage.getItem(key) ?? 'null') ?? undefined) : undefined;
  } catch {
    return undefined;
  }
}

export function writeBrowserDraft(key: string | null | undefined, value: unknown): void {
  if (!key) return;
  try {
    if (value === null) localStorage.removeItem(key);
    else localStorage.setItem(key, JSON.stringify(value));
  } catch {
    // The storage is full, or the browser denies it to the page. Then the draft is gone after a reload.
  }
}
