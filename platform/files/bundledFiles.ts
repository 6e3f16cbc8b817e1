import { Asset } from 'expo-asset';
import type { ImageSourcePropType } from 'react-native';
import { files } from './files';

/** A picture or a font that comes with the application, as importing it gives it. */
type Bundled = ImageSourcePropType | string;

const assetOf = (file: Bundled) => Asset.fromModule(file as number);

export const bundledAddress = (file: Bundled): string => assetOf(file).uri;

/** For others to read: on the phone a file, in a browser its address. */
export async function bundledFile(file: Bundled): Promise<string> {
  const { name, type, hash, uri } = assetOf(file);
  // A record of its own: for a picture inside an Android package, the shared one claims a file that isn't there.
  const { localUri } = await new Asset({ name, type, hash, uri }).downloadAsync();
  return localUri ?? uri;
}

export const readBundled = async (file: Bundled) => files.read(await bundledFile(file));
