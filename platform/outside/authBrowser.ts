import { openBrowserAsync } from 'expo-web-browser';

/** Where a sign-in page sends the person back to. */
export const redirectAddress: string = 'brenta://auth/callback';

/**
 * Opens a page on which the person signs in. They come back by a link. Until then nobody knows what they are doing:
 * they may look into the application meanwhile, and Android may end it.
 */
export async function openAuthPage(address: string): Promise<string | undefined> {
  await openBrowserAsync(address);
  return undefined;
}

/** In a browser the page comes back in a window of its own, which hands its address over and closes. */
export function completeAuthPage(): void {}
