/** What a browser says of itself. */
export type BrowserIdentity = {
  userAgent: string;
  platform?: string;
  maxTouchPoints?: number;
  standalone?: boolean;
  displayStandalone?: boolean;
};

/** A phone is no browser. */
export const browserIdentity = (): BrowserIdentity => ({ userAgent: '' });

/** Whether an earlier page of this window has left something under the key. */
export const hasSessionMark = (_key: string): boolean => false;

export function dropSessionMark(_key: string): void {}

/** Hears when the person comes back from another window, until the returned function is called. */
export function watchWindowFocus(_listener: () => void): () => void {
  return () => {};
}
