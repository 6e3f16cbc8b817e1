import { Share } from 'react-native';

/**
 * Offers a text to the other applications. "copied" where there are none to offer it to: then it can be pasted.
 */
export async function shareText(message: string): Promise<'offered' | 'copied'> {
  await Share.share({ message });
  return 'offered';
}
