import { openBrowserAsync } from 'expo-web-browser';

/** Where a sign-in page sends the person back to. */
export const redirectAddress: string = 'brenta://auth/callback';

/**
 * Opens a page on which the person signs in. In a browser it answers the address to which they come back. On a
 * phone they come back by a link (`incomingLinks`), so this doesn't wait: they may look into the application
 * meanwhile, and Android may end it.
 */
export async function openAuthPage(address: string): Promise<string | undefined> {
  await openBrowserAsync(address);
  return undefined;
}

/**
 * In a browser, the sign-in page comes back to the application in a second window. There this hands the window's
 * address to the first window, which closes the second.
 */
export function completeAuthPage(): void {}
