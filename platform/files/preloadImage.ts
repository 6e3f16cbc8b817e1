import type { ImageSourcePropType } from 'react-native';

/** Has a picture ready before it is shown. On the phone they all lie in the application. */
export async function preloadImage(_source: ImageSourcePropType): Promise<boolean> {
  return true;
}
