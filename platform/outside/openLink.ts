import { Linking } from 'react-native';
import { linkURL } from '@/domain/links/linkPreview';

/**
 * Opens a web page outside of the application. Refuses any other kind of address, since that could run as a script in
 * the browser, or start something on the phone.
 */
export async function openLink(address: string): Promise<unknown> {
  const page = linkURL(address);
  if (!page) throw new Error('Not an address of a page');
  return Linking.openURL(page);
}
