import { type DeviceTime, deviceNow, deviceTime } from '@/domain/base/clocks';
import { isFiniteNumber, isRecord, isText, oneOf } from '@/domain/base/shapes';
import { photoPicker } from '@/platform/files/photoPicker';
import type { DeviceValues } from '@/store/storeContext';

/** What a photo is being picked for. The key is that of the draft that it belongs to, and of no use in the dialogue. */
export type PhotoPlace = { kind: 'dialogue' | 'moment' | 'answer' | 'note' | 'wish'; key: string };

/** The device value that says so while the camera or the library is open. */
export const PHOTO_PLACE = 'photo-place';

/** With the time at which the camera was opened. */
export function readPhotoPlace(
  text: string | null | undefined,
): (PhotoPlace & { since: DeviceTime }) | undefined {
  const place: unknown = text ? JSON.parse(text) : undefined;
  if (!isRecord(place) || !isText(place.key) || !isFiniteNumber(place.since)) return undefined;
  const { kind, key, since } = place;
  return oneOf('dialogue', 'moment', 'answer', 'note', 'wish')(kind)
    ? { kind: kind as PhotoPlace['kind'], key, since: deviceTime(since) }
    : undefined;
}

export type PlacedPicker = Pick<typeof photoPicker, 'allowCamera' | 'pick' | 'pickMany'>;

/**
 * The picker that notes down what it is for. A phone with little memory ends the application under the camera, and
 * at the next start the photo has to find its way.
 */
export function placedPicker(around: () => { deviceValues: DeviceValues; place: PhotoPlace }): PlacedPicker {
  async function noted<Picked>(pick: () => Promise<Picked>): Promise<Picked> {
    const { deviceValues, place } = around();
    deviceValues.set(PHOTO_PLACE, JSON.stringify({ ...place, since: deviceNow() }));
    try {
      return await pick();
    } finally {
      deviceValues.set(PHOTO_PLACE, null);
    }
  }
  return {
    allowCamera: photoPicker.allowCamera,
    pick: (source, options) => noted(() => photoPicker.pick(source, options)),
    pickMany: () => noted(photoPicker.pickMany),
  };
}
