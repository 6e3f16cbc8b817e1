/** For drafts that are there at once after a reload of the browser's page. On a phone these functions do nothing. */

export const readBrowserDraft = (_key: string | null | undefined): unknown => undefined;

/** Null removes the draft. */
export function writeBrowserDraft(_key: string | null | undefined, _value: unknown): void {}
