import { Share } from 'react-native';

/**
 * What has become of a text: it was "offered" to other applications, or "copied" for pasting where there are none. Only
 * a browser tells that the person has "declined".
 */
export type SharedText = 'offered' | 'copied' | 'declined';

export async function shareText(
  message: string,
  about: { title?: string; url?: string } = {},
): Promise<SharedText> {
  await Share.share({ ...about, message });
  return 'offered';
}
