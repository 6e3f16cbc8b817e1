import type { ImageSourcePropType } from 'react-native';

/** The photos that come with the application, by the keys under which records refer to them. */
export const photos = {
  restaurant: require('@/assets/photos/dinner.jpg'),
  cabin: require('@/assets/photos/cabin.jpg'),
  dinner: require('@/assets/photos/dinner-generated.png'),
  city: require('@/assets/photos/city.jpg'),
  pottery: require('@/assets/photos/pottery.jpg'),
  /** Also stands for whatever has no photo. */
  nature: require('@/assets/photos/nature.jpg'),
  book: require('@/assets/photos/book.jpg'),
  camera: require('@/assets/photos/camera.jpg'),
} satisfies Record<string, ImageSourcePropType>;

/** The photo of this key. Undefined if this version doesn't have it. */
export function builtInPhoto(imageKey: string | undefined): ImageSourcePropType | undefined {
  return imageKey && Object.hasOwn(photos, imageKey) ? photos[imageKey as keyof typeof photos] : undefined;
}

export function photoOf(imageKey: string | undefined): ImageSourcePropType {
  return builtInPhoto(imageKey) ?? photos.nature;
}
