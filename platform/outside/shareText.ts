import { Share } from 'react-native';

/**
 * "copied" where there are no applications to offer it to: then it can be pasted. Only a browser tells that the
 * person has "declined".
 */
export type SharedText = 'offered' | 'copied' | 'declined';

/** Offers a text to the other applications. */
export async function shareText(
  message: string,
  about: { title?: string; url?: string } = {},
): Promise<SharedText> {
  await Share.share({ ...about, message });
  return 'offered';
}
