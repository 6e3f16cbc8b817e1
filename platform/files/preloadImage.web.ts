import type { ImageSourcePropType } from 'react-native';

/** Has the browser download a picture ahead. If that fails, it tries again when the picture is shown. */
export async function preloadImage(source: ImageSourcePropType): Promise<boolean> {
  const picture = new Image();
  picture.src = (source as { uri: string }).uri;
  return picture.decode().then(
    () => true,
    () => false,
  );
}
