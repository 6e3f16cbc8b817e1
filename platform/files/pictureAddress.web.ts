import type { ImageSourcePropType, ImageURISource } from 'react-native';

/** In the web build, importing a picture gives its address already. */
export function pictureAddress(source: ImageSourcePropType): string | undefined {
  return typeof source === 'string' ? source : (source as ImageURISource).uri;
}
