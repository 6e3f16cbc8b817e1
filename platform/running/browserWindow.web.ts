import type { BrowserIdentity } from './browserWindow';

export type { BrowserIdentity };

export function browserIdentity(): BrowserIdentity {
  const { userAgent, platform, maxTouchPoints, standalone }: BrowserIdentity = navigator;
  const displayStandalone = matchMedia('(display-mode: standalone)').matches;
  return { userAgent, platform, maxTouchPoints, standalone, displayStandalone };
}

export function hasSessionMark(key: string): boolean {
  try {
    return sessionStorage.getItem(key) !== null;
  } catch {
    // The browser may deny the page its storage.
    return false;
  }
}

export function dropSessionMark(key: string): void {
  if (hasSessionMark(key)) sessionStorage.removeItem(key);
}

export function watchWindowFocus(listener: () => void): () => void {
  addEventListener('focus', listener);
  return () => removeEventListener('focus', listener);
}
