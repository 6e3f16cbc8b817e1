import type { PictureEdit } from '@/platform/files/pictures';
import { createPhotoKeeper, photoProblem, photoSize } from './photoKeeping';

type Content = { width: number; height: number; bytes: number; edit?: PictureEdit; text?: string };

/** A device with one picture. Encoding it gives a file of `encodedBytes`. */
function openDevice(source: string, picture: Content, encodedBytes = 1) {
  const contents = new Map([[source, picture]]);
  const sizeOf = (address: string) => {
    const content = contents.get(address);
    if (!content) throw new Error(`no ${address}`);
    return content;
  };
  let decoded = 0;
  const keepPhoto = createPhotoKeeper({
    files: {
      documents: 'file:///documents/',
      move: async (from, to) => {
        contents.set(to, sizeOf(from));
        contents.delete(from);
      },
      write: async (to, content) => {
        const text = 'bytes' in content ? Buffer.from(content.bytes).toString('latin1') : '';
        contents.set(to, { ...picture, text });
      },
      remove: async (address) => void contents.delete(address),
    },
    fileSize: async (address) => sizeOf(address).bytes,
    fileBytes: async (address) =>
      Uint8Array.from(Buffer.from(sizeOf(address).text ?? '\xff\xd8\xff\xd9', 'latin1')),
    async withPicture(address, work) {
      const { width, height, text } = sizeOf(address);
      decoded += 1;
      if (text === 'noise') throw new Error('no picture');
      return work({
        width,
        height,
        async encode(edit) {
          const made = `file:///cache/made.${edit.type === 'image/png' ? 'png' : 'jpg'}`;
          contents.set(made, { width, height, ...edit.size, bytes: encodedBytes, edit });
          return made;
        },
      });
    },
  });
  return { keepPhoto, contents, decoded: () => decoded };
}

const jpeg = { width: 1000, height: 800, bytes: 600_000 };

test.each([
  ['a large JPEG is made smaller', 'a.jpg', { ...jpeg, width: 4032, height: 3024 }, 'jpg', 2048, 'made'],
  ['even when the file grows', 'a.jpg', { width: 4032, height: 3024, bytes: 5 }, 'jpg', 2048, 'made'],
  ['a heavy JPEG is written anew', 'a.jpeg', jpeg, 'jpg', 1000, 'made'],
  ['but not if that gains nothing', 'a.jpeg', { ...jpeg, bytes: 524_289 }, 'jpeg', 1000, 'copied'],
  ['a light JPEG stays', 'a.jpg', { ...jpeg, bytes: 524_288 }, 'jpg', 1000, 'copied'],
  ['so does a heavy PNG', 'a.PNG', jpeg, 'PNG', 1000, 'copied'],
  ['unless it is too large', 'a.png', { ...jpeg, width: 3000, height: 3000 }, 'png', 2048, 'made'],
  ['what only some phones can show becomes a JPEG', 'a.heic', jpeg, 'jpg', 1000, 'made'],
  ['what may move is left alone', 'a.gif', { ...jpeg, width: 5000 }, 'gif', 5000, 'copied'],
  ['a heavy WebP is made smaller', 'a.webp', { ...jpeg, width: 5000, bytes: 6e6 }, 'jpg', 2048, 'made'],
] as const)('%s', async (_, name, picture, extension, width, how) => {
  const mimeType = name === 'a.heic' ? 'image/heic' : undefined;
  const { keepPhoto, contents } = openDevice(`file:///cache/${name}`, picture, 524_289);
  const kept = await keepPhoto({ uri: `file:///cache/${name}`, mimeType });
  expect(kept).toMatch(new RegExp(`^file:///documents/brenta-photos/\\d+-[a-z\\d]+\\.${extension}$`));
  expect(contents.get(kept)?.width).toBe(width);
  expect(contents.get(kept)?.edit ? 'made' : 'copied').toBe(how);
  // The picked file is there still, and nothing else is left over.
  expect([...contents.keys()]).toEqual([`file:///cache/${name}`, kept]);
});

test('one that is not written anew loses where it was taken', async () => {
  const text = '\xff\xd8\xff\xfe\0\x06home\xff\xd9';
  const { keepPhoto, contents } = openDevice('file:///cache/a.jpg', { ...jpeg, bytes: 5, text });
  expect(contents.get(await keepPhoto({ uri: 'file:///cache/a.jpg' }))?.text).toBe('\xff\xd8\xff\xd9');
});

test("one that can't be followed is written anew, at its size", async () => {
  const { keepPhoto, contents } = openDevice('file:///cache/a.png', { ...jpeg, text: '\x89PNG…' });
  const kept = contents.get(await keepPhoto({ uri: 'file:///cache/a.png' }));
  expect(kept).toMatchObject({ width: 1000, height: 800, edit: { type: 'image/png' } });
  expect(contents.size).toBe(2);
});

test("what doesn't open is no photo, whatever it is called", async () => {
  const { keepPhoto, contents } = openDevice('file:///cache/a.gif', { ...jpeg, text: 'noise' });
  await expect(keepPhoto({ uri: 'file:///cache/a.gif' })).rejects.toThrow('no picture');
  expect(contents.size).toBe(1);
});

test('a heavy animation is refused with a word', async () => {
  const { keepPhoto, contents } = openDevice('file:///cache/a.gif', { ...jpeg, bytes: 8_500_000 });
  const error = await keepPhoto({ uri: 'file:///cache/a.gif' }).catch((reason) => reason);
  expect(photoProblem(error, '')).toBe('Эта анимация слишком тяжёлая. Выбери другую, до 5 МБ.');
  const refused = Object.assign(new Error(), { code: 'ERR_USER_REJECTED_PERMISSIONS' });
  expect(photoProblem(refused, '')).toBe('Разреши Kerno доступ к камере и памяти в настройках телефона.');
  expect(photoProblem(new Error('else'), 'Не удалось')).toBe('Не удалось');
  expect(contents.size).toBe(1);
});

test('what a browser has picked is named after its type', async () => {
  const { keepPhoto } = openDevice('blob:one', jpeg);
  expect(await keepPhoto({ uri: 'blob:one', mimeType: 'image/png' })).toMatch(/\.png$/);
});

test('photos are kept one after another, and one that fails holds up no other', async () => {
  const { keepPhoto, decoded } = openDevice('file:///cache/a.jpg', { ...jpeg, width: 0 });
  const [first, second] = [
    keepPhoto({ uri: 'file:///cache/a.jpg' }),
    keepPhoto({ uri: 'file:///cache/a.jpg', mimeType: 'image/gif' }),
  ];
  const order: string[] = [];
  first.catch(() => order.push('first'));
  second.then(() => order.push('second'));
  await expect(first).rejects.toThrow('Invalid photo dimensions');
  expect(await second).toMatch(/\.jpg$/);
  expect(order).toEqual(['first', 'second']);
  expect(decoded()).toBe(2);
});

test.each([
  [3024, 4032, 1536, 2048],
  [3000, 1000, 2048, 683],
  [10_000, 1, 2048, 1],
])('a photo of %i by %i is kept at %i by %i', (width, height, keptWidth, keptHeight) => {
  expect(photoSize(width, height)).toEqual({ width: keptWidth, height: keptHeight });
});
