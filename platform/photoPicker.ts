import {
  CameraType,
  getPendingResultAsync,
  type ImagePickerOptions,
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
} from 'expo-image-picker';
import { whileAsked } from './lifecycle';

export type PickedPhoto = { uri: string; mimeType?: string };

/** A browser opens a file chooser for either. */
export const photoPicker = {
  /** Asks for the camera. False when the person has refused it. */
  allowCamera: async () => (await whileAsked(requestCameraPermissionsAsync)).granted,

  /** Null when the person changes their mind. */
  async pick(
    source: 'camera' | 'library',
    {
      square = false,
      crop = square,
      front = false,
    }: { square?: boolean; crop?: boolean; front?: boolean } = {},
  ): Promise<PickedPhoto | null> {
    const options: ImagePickerOptions = {
      mediaTypes: ['images'],
      quality: 1,
      // The system lets the person cut it.
      allowsEditing: crop,
      aspect: square ? [1, 1] : undefined,
      cameraType: front ? CameraType.front : CameraType.back,
    };
    const { assets } = await (source === 'camera'
      ? launchCameraAsync(options)
      : launchImageLibraryAsync(options));
    const [photo] = assets ?? [];
    return photo ? { uri: photo.uri, mimeType: photo.mimeType } : null;
  },

  /** What was picked when Android ended the application meanwhile. It can be had once. */
  async takeLost(): Promise<PickedPhoto[]> {
    const result = await getPendingResultAsync();
    const assets = result && 'assets' in result ? result.assets : null;
    return (assets ?? []).map(({ uri, mimeType }) => ({ uri, mimeType }));
  },

  /** Several from the library; none when the person changes their mind. */
  async pickMany(): Promise<PickedPhoto[]> {
    const { assets } = await launchImageLibraryAsync({
      mediaTypes: ['images'],
      quality: 1,
      allowsMultipleSelection: true,
    });
    return (assets ?? []).map(({ uri, mimeType }) => ({ uri, mimeType }));
  },
};
