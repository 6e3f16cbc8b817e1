import { Linking } from 'react-native';
import { linkURL } from '@/domain/links/linkPreview';

/**
 * Opens a page outside of the application. Any other kind of address could run as a script in the browser, or start
 * something on the phone. A browser never says that it has held the new window back.
 */
export async function openLink(address: string): Promise<unknown> {
  const page = linkURL(address);
  if (!page) throw new Error('Not an address of a page');
  return Linking.openURL(page);
}
