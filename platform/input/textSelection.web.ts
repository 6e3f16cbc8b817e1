export function clearTextSelection(): void {
  getSelection()?.removeAllRanges();
}
