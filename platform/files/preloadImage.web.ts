import type { ImageSourcePropType } from 'react-native';

/** Pictures come by their address here. One that can't be had now is asked for again when it is shown. */
export async function preloadImage(source: ImageSourcePropType): Promise<boolean> {
  const picture = new Image();
  picture.src = (source as { uri: string }).uri;
  return picture.decode().then(
    () => true,
    () => false,
  );
}
