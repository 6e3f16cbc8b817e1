import { Asset } from 'expo-asset';
import type { ImageSourcePropType } from 'react-native';
import { files } from './files';

/** A picture or a font that comes with the application, as importing it gives it. */
type Bundled = ImageSourcePropType | string;

const assetOf = (file: Bundled) => Asset.fromModule(file as number);

export const bundledAddress = (file: Bundled): string => assetOf(file).uri;

/** Where to read a bundled file: on the phone the address of a local file, in a browser a web address. */
export async function bundledFile(file: Bundled): Promise<string> {
  const { name, type, hash, uri } = assetOf(file);
  // A new `Asset`, since the shared one says of a picture inside an Android package that it has been downloaded, and
  // names a file that doesn't exist.
  const { localUri } = await new Asset({ name, type, hash, uri }).downloadAsync();
  return localUri ?? uri;
}

export const readBundled = async (file: Bundled) => files.read(await bundledFile(file));
