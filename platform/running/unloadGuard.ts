/**
 * Only a browser has to ask before somebody leaves the page with something unsaved. On a phone nobody closes the
 * application by mistake.
 */
export function guardUnload(): () => void {
  return () => {};
}
