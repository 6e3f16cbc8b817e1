import { maybeCompleteAuthSession, openAuthSessionAsync } from 'expo-web-browser';

export const redirectAddress: string = `${location.origin}/auth/callback`;

export async function openAuthPage(address: string): Promise<string | undefined> {
  try {
    const result = await openAuthSessionAsync(address, redirectAddress);
    return result.type === 'success' ? result.url : undefined;
  } catch (failure) {
    if ((failure as { code?: string }).code !== 'ERR_WEB_BROWSER_BLOCKED') throw failure;
    // No second window: then it takes the place of this one, and comes back by a link.
    location.assign(address);
    return undefined;
  }
}

export function completeAuthPage(): void {
  // The service leads to the first page once it has forgotten the way back. The window that waits for this one then
  // says that it has failed.
  const lost = new URLSearchParams(location.search).has('error_code');
  try {
    maybeCompleteAuthSession({ skipRedirectCheck: lost });
  } catch {
    // A browser that keeps its storage from a page has opened no such window for it.
  }
}
