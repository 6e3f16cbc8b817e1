import { encodeMediaAnswer } from '@/domain/activities/answers';
import { addPhotoToCaptureDraft } from '@/features/space/moments/captureDraft';
import { addPhotoToNoteDraft } from '@/features/space/notes/drafts/noteDraft';
import { addPictureToWishDraft } from '@/features/space/wishes/wishDraft';
import { whenRead } from '@/host/device/deviceValues';
import { keepPhoto } from '@/media/photos/keepPhoto';
import { photoMime } from '@/media/photos/mediaNames';
import { PHOTO_PLACE, type PhotoPlace, readPhotoPlace } from '@/media/photos/photoPlace';
import { photoPicker } from '@/platform/files/photoPicker';
import { timeNow, uid } from '@/store/newIds';
import type { DeviceValues, Store } from '@/store/storeContext';

export type LostPhoto = { place: PhotoPlace; uri: string };

/** Android may end the application while the camera is open. This is the photo that was taken then. */
export async function findLostPhoto(deviceValues: DeviceValues): Promise<LostPhoto | undefined> {
  await deviceValues.load(PHOTO_PLACE);
  const place = readPhotoPlace(deviceValues.get(PHOTO_PLACE));
  if (!place) return undefined;
  deviceValues.set(PHOTO_PLACE, null);
  for (const photo of await photoPicker.leftByCamera(place.since)) {
    // A photo that the camera hasn't written completely can't be opened, so it is passed over.
    const uri = await keepPhoto(photo).catch(() => undefined);
    if (uri) return { place, uri };
  }
  return undefined;
}

type App = Pick<Store, 'state' | 'dispatch' | 'deviceValues' | 'toast'>;

/** By the place for which the photo was taken: the button that puts it there, and the notice after that. */
export const placeTexts: Record<PhotoPlace['kind'], { action: string; done: string }> = {
  dialogue: { action: 'Отправить в диалог', done: 'Фото в диалоге.' },
  moment: { action: 'Добавить в момент', done: 'Фото ждёт в новом моменте.' },
  answer: { action: 'Добавить в ответ', done: 'Фото ждёт в твоём ответе.' },
  note: { action: 'Добавить в заметку', done: 'Фото ждёт в заметке.' },
  wish: { action: 'Добавить в желание', done: 'Фото ждёт в желании.' },
};

/** Puts the photo where the person was about to use it. The draft there is loaded first, or it would be overwritten. */
export async function placePhoto({ place, uri }: LostPhoto, app: App): Promise<void> {
  const { state, dispatch, deviceValues, toast } = app;
  const { kind, key } = place;
  const person = state.activePerson;
  if (kind !== 'dialogue' && kind !== 'answer') await whenRead(deviceValues, key);
  if (kind === 'dialogue') {
    const message = { id: uid(), from: person, text: '', time: timeNow(), imageUri: uri };
    dispatch({ type: 'MESSAGE', message });
  } else if (kind === 'answer') {
    const text = encodeMediaAnswer({ kind: 'photo', uri, mimeType: photoMime(uri) });
    dispatch({ type: 'QUESTION_DRAFT', key, person, text });
  } else if (kind === 'moment') addPhotoToCaptureDraft(deviceValues, key, { id: uid(), uri });
  else if (kind === 'note') addPhotoToNoteDraft(deviceValues, key, state.notes, { id: uid(), uri });
  else addPictureToWishDraft(deviceValues, key, state.wishes, uri);
  toast(placeTexts[kind].done);
}
