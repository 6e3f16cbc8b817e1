import { openAuthSessionAsync } from 'expo-web-browser';

/** Where a sign-in page sends the person back to. */
export const redirectAddress: string = 'brenta://auth/callback';

/** Lets the person sign in on a page. Gives the address it sends them back to; nothing when they close it. */
export async function openAuthPage(address: string): Promise<string | undefined> {
  const result = await openAuthSessionAsync(address, redirectAddress);
  return result.type === 'success' ? result.url : undefined;
}

/** In a browser the page comes back in a window of its own, which hands its address over and closes. */
export function completeAuthPage(): void {}
