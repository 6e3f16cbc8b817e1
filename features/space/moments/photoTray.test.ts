/*
 * Runs the tray with a made-up picker and `keepPhoto`, and checks which photos it holds and what
 * error it shows after a pick. Limits, unreadable photos, a refused camera and a form that closes
 * too early are covered.
 */
import { createPhotoTray, type TrayServices } from './photoTray';

function tray(
  picker: Partial<TrayServices['picker']>,
  keepPhoto: TrayServices['keepPhoto'] = async ({ uri }) => uri,
) {
  const usual = { allowCamera: async () => true, pick: async () => null, pickMany: async () => [] };
  return createPhotoTray({ picker: { ...usual, ...picker }, keepPhoto });
}

test('of two picks of thirty, the first forty are kept', async () => {
  // Counts on through both picks, so the photos are numbered 1 to 60. The second pick finds room
  // for 10 and turns 20 away.
  let count = 0;
  const photos = tray({ pickMany: async () => Array.from({ length: 30 }, () => ({ uri: `${++count}` })) });
  await photos.pick('gallery');
  await photos.pick('gallery');
  expect(photos.view().photos.map(({ uri }) => Number(uri))).toEqual(
    Array.from({ length: 40 }, (_, n) => n + 1),
  );
  expect(photos.view().error).toBe('Не добавлено фото: 20. В одном моменте их может быть до 40.');
});

test('a photo that cannot be read leaves the others, and its place to the next', async () => {
  // Of the 42, number 3 fails and takes no place. So 0 to 2 and 4 to 40 fill the forty places, and
  // only 41 is over the limit.
  const picked = Array.from({ length: 42 }, (_, n) => ({ uri: n === 3 ? 'broken' : `${n}` }));
  const photos = tray({ pickMany: async () => picked }, async ({ uri }) => {
    if (uri === 'broken') throw new Error('Broken');
    return uri;
  });
  await photos.pick('gallery');
  expect(photos.view().photos.at(-1)?.uri).toBe('40');
  expect(photos.view().error).toBe(
    'Не добавлено фото: 2. Не удалось сохранить фото. Попробуй ещё раз. В одном моменте их может быть до 40.',
  );
});

test.each([
  ['a refused camera', { allowCamera: async () => false }, 'Разреши доступ к камере в настройках телефона.'],
  ['a change of mind', {}, undefined],
  [
    'a broken picture',
    { pick: async () => ({ uri: 'broken' }) },
    'Не удалось сохранить фото. Попробуй ещё раз.',
  ],
])('%s adds nothing', async (_, picker, error) => {
  // Keeping fails in each case, but only the broken picture gets that far. As it is the only one
  // picked, its error comes without a count.
  const photos = tray(picker, () => Promise.reject(new Error('Broken')));
  await photos.pick('camera');
  expect(photos.view()).toEqual({ photos: [], busy: false, error });
});

test('a photo that is kept after the sheet has closed is handed over', async () => {
  const late: string[] = [];
  const photos = tray({ pickMany: async () => [{ uri: 'sea' }] }, async ({ uri }) => {
    // Leaves in the middle of the pick, while the photo is still being kept.
    photos.leave((all) => late.push(...all.map((photo) => photo.uri)));
    return uri;
  });
  await photos.pick('gallery');
  expect(late).toEqual(['sea']);
});
