import { getDocumentAsync } from 'expo-document-picker';

export type PickedDocument = { uri: string; name: string; size?: number; mimeType?: string };

/**
 * Lets the person pick any one file; null when they change their mind. The file's address is soon invalid, so the
 * caller has to copy it. If the picker made the copy, Android's screen would freeze until a large file is copied.
 */
export async function pickDocument(): Promise<PickedDocument | null> {
  const { assets } = await getDocumentAsync({ type: '*/*', copyToCacheDirectory: false, base64: false });
  const [file] = assets ?? [];
  if (!file) return null;
  // A browser gives "" for a type that it doesn't know.
  return { uri: file.uri, name: file.name, size: file.size, mimeType: file.mimeType || undefined };
}
