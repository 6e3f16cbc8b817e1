import { type DeviceTime, deviceNow, deviceTime } from '@/domain/base/clocks';
import { isFiniteNumber, isRecord, isText, oneOf } from '@/domain/base/shapes';
import { photoPicker } from '@/platform/files/photoPicker';
import type { DeviceValues } from '@/store/storeContext';

/**
 * What a photo is being picked for. `key` names the draft to which the photo belongs, and is "" for the dialogue.
 */
export type PhotoPlace = { kind: 'dialogue' | 'moment' | 'answer' | 'note' | 'wish'; key: string };

/** The name of the device value that holds a `PhotoPlace` while the camera or the library is open. */
export const PHOTO_PLACE = 'photo-place';

/** Reads that device value. `since` is the time at which the camera or the library was opened. */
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
 * A picker that notes down what the photo is for. A phone with little memory may end the application while the camera
 * is open, and the next start then has to know where the photo belongs.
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
