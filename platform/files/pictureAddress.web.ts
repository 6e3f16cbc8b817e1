import type { ImageSourcePropType, ImageURISource } from 'react-native';

/** The web build has put the addresses of its pictures in their place. */
export function pictureAddress(source: ImageSourcePropType): string | undefined {
  return typeof source === 'string' ? source : (source as ImageURISource).uri;
}
