import { Image, type ImageSourcePropType } from 'react-native';

/** The address behind a source, also when it is a picture that comes with the application. */
export function pictureAddress(source: ImageSourcePropType): string | undefined {
  return Image.resolveAssetSource(source)?.uri;
}
