const KEY = 'kerno-had-pair';

/** Whether the main screen has been open in this browser. Readable at once, unlike all else that is stored. */
export function hasPairMark(): boolean {
  try {
    return localStorage.getItem(KEY) !== null;
  } catch {
    // Closed to this page: then it only starts a little later.
    return false;
  }
}

export function leavePairMark(): void {
  try {
    localStorage.setItem(KEY, '1');
  } catch {}
}
