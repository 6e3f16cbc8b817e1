import type { ImageSourcePropType } from 'react-native';

/** Loads a picture before it is shown. A phone has the application's pictures on it, so there is nothing to do. */
export async function preloadImage(_source: ImageSourcePropType): Promise<boolean> {
  return true;
}
