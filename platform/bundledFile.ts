import { Asset } from 'expo-asset';

/** A picture that comes with the application, for others to read: on the phone a file, in a browser its address. */
export async function bundledFile(picture: number): Promise<string> {
  // Android keeps such pictures as resources, and the asset itself would take the resource's name for a file.
  const { name, type, hash, uri } = Asset.fromModule(picture);
  const { localUri } = await new Asset({ name, type, hash, uri }).downloadAsync();
  return localUri ?? uri;
}
