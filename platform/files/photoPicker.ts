import {
  CameraType,
  type ImagePickerOptions,
  launchCameraAsync,
  launchImageLibraryAsync,
  requestCameraPermissionsAsync,
} from 'expo-image-picker';
import { type DeviceTime, deviceTime, timeSince } from '@/domain/base/clocks';
import { whileAsked } from '@/platform/running/lifecycle';
import { files } from './files';

export type PickedPhoto = { uri: string; mimeType?: string };

/** Gets photos from the camera or the library. A browser opens a file chooser for both. */
export const photoPicker = {
  /** Asks the person to allow the camera, if need be. False when they refuse. */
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

  /**
   * The photos that the camera has written since a time, the newest first. If Android ends the application while the
   * camera is open, `pick` never answers, but the photo still lies in the folder where the camera had to put it.
   */
  async leftByCamera(since: DeviceTime): Promise<PickedPhoto[]> {
    const places = await files.list(`${files.cache}ImagePicker/`);
    const photos = await Promise.all(
      places.map(async (uri) => ({ uri, changedAt: deviceTime(0), ...(await files.describe(uri)) })),
    );
    return photos
      .filter(({ size, changedAt }) => size > 0 && changedAt >= since)
      .sort((a, b) => timeSince(a.changedAt, b.changedAt))
      .map(({ uri, mimeType }) => ({ uri, mimeType }));
  },

  /** Lets the person pick several photos from the library. Empty when they change their mind. */
  async pickMany(): Promise<PickedPhoto[]> {
    const { assets } = await launchImageLibraryAsync({
      mediaTypes: ['images'],
      quality: 1,
      allowsMultipleSelection: true,
    });
    return (assets ?? []).map(({ uri, mimeType }) => ({ uri, mimeType }));
  },
};
