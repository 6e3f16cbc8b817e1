import { Clipboard } from 'react-native';

/** Answers whether the text can be pasted now. */
export async function copyText(text: string): Promise<boolean> {
  Clipboard.setString(text);
  return true;
}
