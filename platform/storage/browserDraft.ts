/** What a browser keeps so that it is there at once after a reload. A phone has its device values, and keeps nothing. */

export const readBrowserDraft = (_key: string | null | undefined): unknown => undefined;

/** Null removes the draft. */
export function writeBrowserDraft(_key: string | null | undefined, _value: unknown): void {}
