export type BrowserIdentity = {
  userAgent: string;
  platform?: string;
  maxTouchPoints?: number;
  standalone?: boolean;
  displayStandalone?: boolean;
};

/** Empty on a phone, where there is no browser to describe. */
export const browserIdentity = (): BrowserIdentity => ({ userAgent: '' });

/** Whether an earlier page in the same browser window has left something in the session storage under the key. */
export const hasSessionMark = (_key: string): boolean => false;

export function dropSessionMark(_key: string): void {}

export function watchWindowFocus(_listener: () => void): () => void {
  return () => {};
}
