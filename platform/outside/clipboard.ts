import { setStringAsync } from 'expo-clipboard';

/** Answers whether the text can be pasted now. */
export const copyText = (text: string): Promise<boolean> => setStringAsync(text).catch(() => false);
