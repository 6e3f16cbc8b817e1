import 'fake-indexeddb/auto';
import { fileSharing } from './fileSharing.web';
import { fileDisplay, files } from './files.web';

const photo = `${files.documents}brenta-photos/a.png`;
const png = (content: string) => new Blob([content], { type: 'image/png' });
const shown = async () => {
  const address = await fileDisplay.findShownAddress(photo);
  return address && (await fetch(address)).text();
};

test('the browser keeps files under their names, with their types', async () => {
  const picked = URL.createObjectURL(png('Ж'.repeat(40_000)));
  await files.copy(picked, photo);
  const { base64, mimeType } = await files.read(photo);
  expect(Buffer.from(base64, 'base64').toString()).toBe('Ж'.repeat(40_000));
  expect(mimeType).toBe('image/png');

  const moved = `${files.cache}b.png`;
  await files.move(photo, moved);
  expect([await files.exists(photo), await files.exists(moved)]).toEqual([false, true]);
  await expect(files.read(photo)).rejects.toThrow(photo);

  await files.copy(moved, photo);
  await files.copy(moved, `${files.documents}brenta-photos-2/a.png`);
  expect(await files.list(`${files.documents}brenta-photos/`)).toEqual([photo]);
  expect(await files.list(files.documents)).toEqual([
    `${files.documents}brenta-photos-2/`,
    `${files.documents}brenta-photos/`,
  ]);
  await files.remove(`${files.documents}brenta-photos`);
  expect(await files.exists(photo)).toBe(false);
  expect(await files.exists(`${files.documents}brenta-photos-2/a.png`)).toBe(true);
});

test('a file is shown as soon as it is there, and anew when it is another one', async () => {
  let told = 0;
  const stop = fileDisplay.watchShownAddresses(() => {
    told += 1;
  });
  expect(fileDisplay.shownAddress(photo)).toBe('');
  expect(await shown()).toBe('');
  expect(fileDisplay.shownAddress(photo)).toBe('');
  expect(told).toBe(1);
  for (const content of ['one', 'two']) {
    await files.copy(URL.createObjectURL(png(content)), photo);
    expect(await shown()).toBe(content);
  }
  expect(fileDisplay.shownAddress(photo)).toMatch(/^blob:/);
  expect(fileDisplay.shownAddress('https://example.com/a.png')).toBe('https://example.com/a.png');
  stop();
});

test('a file that can’t be read for a while isn’t missing for good', async () => {
  await files.copy(URL.createObjectURL(png('one')), photo);
  jest.useFakeTimers({ doNotFake: ['setImmediate', 'queueMicrotask', 'nextTick'] });
  const broken = jest.spyOn(IDBObjectStore.prototype, 'get').mockImplementation(() => {
    throw new Error('Connection lost');
  });
  const first = fileDisplay.findShownAddress(photo);
  await jest.advanceTimersByTimeAsync(1000);
  expect(await first).toBe('');
  broken.mockRestore();
  await jest.advanceTimersByTimeAsync(5000);
  jest.useRealTimers();
  expect(await shown()).toBe('one');
});

test('only a file of its own is ever downloaded', async () => {
  const link = { href: '', download: '', click: jest.fn() };
  Object.assign(globalThis, { document: { createElement: () => link } });
  const foreign = [
    'javascript:alert(1)',
    'https://example.com/',
    'data:text/html,',
    `${files.cache}gone`,
    '',
  ];
  for (const address of foreign) {
    await expect(fileSharing.share(address, { title: 'Билеты.pdf' })).rejects.toThrow();
  }
  expect(link.click).not.toHaveBeenCalled();

  await files.write(`${files.cache}a.txt`, { text: 'Билет', mimeType: 'text/plain' });
  await fileSharing.share(`${files.cache}a.txt`, { title: 'Билеты.txt' });
  expect(link).toMatchObject({ href: expect.stringMatching(/^blob:/), download: 'Билеты.txt' });
  expect(link.click).toHaveBeenCalledTimes(1);
});
