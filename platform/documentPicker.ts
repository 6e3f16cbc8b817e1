import { getDocumentAsync } from 'expo-document-picker';

export type PickedDocument = { uri: string; name: string; size?: number; mimeType?: string };

/**
 * Any one file; null when the person changes their mind. Its address is not for long: keep a copy. Android would make one
 * by itself, but with the screen frozen until a film has come from the cloud.
 */
export async function pickDocument(): Promise<PickedDocument | null> {
  const { assets } = await getDocumentAsync({ type: '*/*', copyToCacheDirectory: false, base64: false });
  const [file] = assets ?? [];
  if (!file) return null;
  // A browser gives "" for a type that it doesn't know.
  return { uri: file.uri, name: file.name, size: file.size, mimeType: file.mimeType || undefined };
}
