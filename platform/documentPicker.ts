import { getDocumentAsync } from 'expo-document-picker';

export type PickedDocument = { uri: string; name: string; size?: number; mimeType?: string };

/** Any one file; null when the person changes their mind. Its address is not for long: keep a copy. */
export async function pickDocument(): Promise<PickedDocument | null> {
  const { assets } = await getDocumentAsync({ type: '*/*', copyToCacheDirectory: true, base64: false });
  const [file] = assets ?? [];
  if (!file) return null;
  // A browser gives "" for a type that it doesn't know.
  return { uri: file.uri, name: file.name, size: file.size, mimeType: file.mimeType || undefined };
}
