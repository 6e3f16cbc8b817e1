const KEY = 'kerno-had-pair';

/** Whether the main screen has been open in this browser. This can be read at once, and the database can't. */
export function hasPairMark(): boolean {
  try {
    return localStorage.getItem(KEY) !== null;
  } catch {
    // The browser denies the page its storage. Without the mark, loading the main screen begins a little later.
    return false;
  }
}

export function leavePairMark(): void {
  try {
    localStorage.setItem(KEY, '1');
  } catch {}
}
