import { encodeMediaAnswer } from '@/domain/activities/answers';
import { addPhotoToCaptureDraft } from '@/features/space/moments/captureDraft';
import { addPhotoToNoteDraft } from '@/features/space/notes/drafts/noteDraft';
import { addPictureToWishDraft } from '@/features/space/wishes/wishDraft';
import { keepPhoto } from '@/media/photos/keepPhoto';
import { photoMime } from '@/media/photos/mediaNames';
import { PHOTO_PLACE, type PhotoPlace, readPhotoPlace } from '@/media/photos/photoPlace';
import { photoPicker } from '@/platform/photoPicker';
import { timeNow, uid } from '@/store/newIds';
import type { DeviceValues, Store } from '@/store/storeContext';

export type LostPhotos = {
  place: PhotoPlace;
  uris: string[];
  /** How many others couldn't be read. */
  unreadable: number;
};

/** Android may end the application while the camera or the picker is open. These are the photos of that time. */
export async function findLostPhotos(deviceValues: DeviceValues): Promise<LostPhotos | undefined> {
  await deviceValues.load(PHOTO_PLACE);
  const place = readPhotoPlace(deviceValues.get(PHOTO_PLACE));
  if (!place) return undefined;
  deviceValues.set(PHOTO_PLACE, null);
  const photos = await photoPicker.takeLost();
  const kept = await Promise.allSettled(photos.map((photo) => keepPhoto(photo)));
  const uris = kept.flatMap((each) => (each.status === 'fulfilled' ? each.value : []));
  return uris.length > 0 ? { place, uris, unreadable: photos.length - uris.length } : undefined;
}

type App = Pick<Store, 'state' | 'dispatch' | 'deviceValues' | 'toast'>;

/** By what the photo was picked for: the button that offers it, and the notice afterwards. */
export const placeTexts: Record<PhotoPlace['kind'], { action: string; done: string }> = {
  dialogue: { action: 'Отправить в диалог', done: 'Фото в диалоге.' },
  moment: { action: 'Добавить в момент', done: 'Фото ждёт в новом моменте.' },
  answer: { action: 'Добавить в ответ', done: 'Фото ждёт в твоём ответе.' },
  note: { action: 'Добавить в заметку', done: 'Фото ждёт в заметке.' },
  wish: { action: 'Добавить в желание', done: 'Фото ждёт в желании.' },
};

/** Puts them where they were meant to go. Drafts are loaded first, or they would be overwritten. */
export async function placePhotos({ place, uris, unreadable }: LostPhotos, app: App): Promise<void> {
  const { state, dispatch, deviceValues, toast } = app;
  const { kind, key } = place;
  const person = state.activePerson;
  if (kind !== 'dialogue' && kind !== 'answer') await deviceValues.load(key);
  for (const uri of uris) {
    if (kind === 'dialogue') {
      const message = { id: uid(), from: person, text: '', time: timeNow(), imageUri: uri };
      dispatch({ type: 'MESSAGE', message });
    } else if (kind === 'answer') {
      const text = encodeMediaAnswer({ kind: 'photo', uri, mimeType: photoMime(uri) });
      dispatch({ type: 'QUESTION_DRAFT', key, person, text });
    } else if (kind === 'moment') addPhotoToCaptureDraft(deviceValues, key, { id: uid(), uri });
    else if (kind === 'note') addPhotoToNoteDraft(deviceValues, key, state.notes, { id: uid(), uri });
    else addPictureToWishDraft(deviceValues, key, state.wishes, uri);
  }
  toast(placeTexts[kind].done + (unreadable > 0 ? ` Не удалось прочитать фото: ${unreadable}.` : ''));
}
