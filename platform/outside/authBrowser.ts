import { openBrowserAsync } from 'expo-web-browser';

export const redirectAddress: string = 'brenta://auth/callback';

/**
 * Opens a page on which the person signs in. In a browser it answers the address to which they come back. On a phone
 * it answers `undefined`, and that address comes through `incomingLinks`, since Android may end the application while
 * the person is on the sign-in page.
 */
export async function openAuthPage(address: string): Promise<string | undefined> {
  await openBrowserAsync(address);
  return undefined;
}

/**
 * In a browser, the sign-in page comes back to the application in a second window. Called in that window, this hands
 * the window's address to the first one, which then closes the second.
 */
export function completeAuthPage(): void {}
