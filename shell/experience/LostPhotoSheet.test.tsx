/*
 * Checks that a photo left behind by the camera is offered and reaches the place it was taken for.
 * The tests write files into the camera's cache folder and a remembered place into the device
 * values, mount the sheet, press its button and read the photo back from a message or a draft. The
 * remaining tests cover a photo that is too old, and how long the place is remembered. `keepPhoto`
 * is mocked, so the result depends on file names and not on real images.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { mediaAnswer } from '@/domain/activities/answers';
import { captureDraftKey, readCaptureDraft } from '@/features/space/moments/captureDraft';
import { noteDraftKey, restoreNoteDraft } from '@/features/space/notes/drafts/noteDraft';
import { wish } from '@/features/space/wishes/testing/wish';
import { restoreWishDraft, wishDraftKey } from '@/features/space/wishes/wishDraft';
import { mountScreen } from '@/host/testing/mountScreen';
import { PHOTO_PLACE, type PhotoPlace, placedPicker, readPhotoPlace } from '@/media/photos/photoPlace';
import { files } from '@/platform/files/files';
import { photoPicker } from '@/platform/files/photoPicker';
import { pairState } from '@/store/testing/pairState';
import { LostPhotoSheet } from './LostPhotoSheet';

jest.mock('@/media/photos/keepPhoto', () => ({
  // A name with `half` fails like a damaged image. For the others the pattern replaces everything
  // up to the last slash, so `ImagePicker/sunset.jpg` in the cache ends up as the path in
  // `sunset`.
  async keepPhoto({ uri }: { uri: string }) {
    if (uri.includes('half')) throw new Error('INVALID_MEDIA');
    return uri.replace(/.*\//, 'file:///documents/brenta-photos/');
  },
}));

const sunset = 'file:///documents/brenta-photos/sunset.jpg';
/**
 * Leaves photos in the folder of the camera, as if the application had ended before it could take them over. Files in
 * tests have no time of change, so they count as older than any other.
 */
async function leaveByCamera() {
  // Besides the good photo there is one that `keepPhoto` refuses and one without content, so the
  // search has to get past unusable files and still offer `sunset`.
  for (const name of ['sunset', 'half']) {
    await files.write(`${files.cache}ImagePicker/${name}.jpg`, { base64: 'AAAA', mimeType: 'image/jpeg' });
  }
  await files.write(`${files.cache}ImagePicker/empty.jpg`, { text: '', mimeType: 'image/jpeg' });
}
const note = { id: 'n', title: 'На море', text: 'Зонт', color: '#30232F' };
const state = pairState({ notes: [note], wishes: [wish()] });

type App = Awaited<ReturnType<typeof mountScreen>>;
const own = captureDraftKey({ source: { kind: 'own', id: 'any' } });
const ofNote = noteDraftKey('n', true);
const ofWish = wishDraftKey('sea', true);

// Each row holds the label of the button, the remembered place, and a function that looks for the
// photo where it should have arrived. For the dialogue that is the first message in the state, for
// the others a draft in the device values. An answer with the key `card` is saved under
// `draft:card`.
test.each<[string, PhotoPlace, (app: App) => unknown]>([
  ['Отправить в диалог', { kind: 'dialogue', key: '' }, (app) => app.state().messages[0]?.imageUri],
  [
    'Добавить в момент',
    { kind: 'moment', key: own },
    ({ deviceValues }) => readCaptureDraft(deviceValues.get(own))?.photos[0]?.uri,
  ],
  [
    'Добавить в ответ',
    { kind: 'answer', key: 'card' },
    ({ deviceValues }) => mediaAnswer(deviceValues.get('draft:card') ?? '')?.uri,
  ],
  [
    'Добавить в заметку',
    { kind: 'note', key: ofNote },
    ({ deviceValues }) => {
      // The text of the note is the first node and the added photo the second, so the text must
      // have survived as well.
      const { nodes } = restoreNoteDraft(deviceValues.get(ofNote), note).draft.document;
      return nodes.length === 2 && nodes[1]?.type === 'image' && nodes[1].uri;
    },
  ],
  [
    'Добавить в желание',
    { kind: 'wish', key: ofWish },
    ({ deviceValues }) => restoreWishDraft(deviceValues.get(ofWish), wish()).wish.imageUri,
  ],
])('a photo that outlived the application is offered: %s', async (action, place, found) => {
  // `since: 0` lets even files without a time of change count as taken after the camera was
  // opened.
  const deviceValues = { [PHOTO_PLACE]: JSON.stringify({ ...place, since: 0 }) };
  await leaveByCamera();
  const app = await mountScreen(<LostPhotoSheet />, { state, deviceValues, reducedMotion: true });
  await act(async () => fireEvent.press(await screen.findByRole('button', { name: action })));
  expect(found(app)).toBe(sunset);
  // The place is used up together with the photo, so a later start has nothing left to offer.
  expect(app.deviceValues.get(PHOTO_PLACE)).toBeNull();
  expect(screen.queryByText('Фото не потерялось')).toBeNull();
});

test('a photo from before the camera was opened is not offered', async () => {
  await leaveByCamera();
  const deviceValues = { [PHOTO_PLACE]: JSON.stringify({ kind: 'dialogue', key: '', since: Date.now() }) };
  await mountScreen(<LostPhotoSheet />, { state, deviceValues });
  // The search is asynchronous. Without this wait the sheet would be missing merely because the
  // search had not ended.
  await act(async () => new Promise((resolve) => setTimeout(resolve, 50)));
  expect(screen.queryByText('Фото не потерялось')).toBeNull();
});

test('the place is known only while something is being picked', async () => {
  const { deviceValues } = await mountScreen(<LostPhotoSheet />, { state });
  const place = { kind: 'wish', key: ofWish } as const;
  const seen: unknown[] = [];
  // The place is read in the middle of picking, when it must be saved. The error that follows
  // shows that it is also removed when picking fails.
  jest.spyOn(photoPicker, 'pick').mockImplementationOnce(async () => {
    seen.push(readPhotoPlace(deviceValues.get(PHOTO_PLACE)));
    throw new Error('No permission');
  });
  await expect(placedPicker(() => ({ deviceValues, place })).pick('camera')).rejects.toThrow();
  expect([...seen, deviceValues.get(PHOTO_PLACE)]).toEqual([{ ...place, since: expect.any(Number) }, null]);
});
