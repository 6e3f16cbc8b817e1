import { maybeCompleteAuthSession, openAuthSessionAsync } from 'expo-web-browser';

export const redirectAddress: string = `${location.origin}/auth/callback`;

export async function openAuthPage(address: string): Promise<string | undefined> {
  try {
    const result = await openAuthSessionAsync(address, redirectAddress);
    return result.type === 'success' ? result.url : undefined;
  } catch (failure) {
    if ((failure as { code?: string }).code !== 'ERR_WEB_BROWSER_BLOCKED') throw failure;
    // The browser has blocked the second window. So the sign-in page opens in this one, and comes back by a link.
    location.assign(address);
    return undefined;
  }
}

export function completeAuthPage(): void {
  // When a sign-in has taken too long, the browser comes back to the application's first page, with an `error_code`,
  // and not to `redirectAddress`. This address is handed over as well, so that the window that waits for it can say
  // that the sign-in has failed.
  const lost = new URLSearchParams(location.search).has('error_code');
  try {
    maybeCompleteAuthSession({ skipRedirectCheck: lost });
  } catch {
    // Where the browser denies the page its storage, a window can't know that it was opened for a sign-in.
  }
}
