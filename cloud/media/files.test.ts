import { memoryFiles } from '@/platform/testing/memoryFiles';
import { createChatFiles } from './chatFiles';
import { createOfflineCopies } from './offlineCopies';
import { createFileOpener, type FileSharing } from './openChatFile';

const content = { base64: 'AAAA', mimeType: 'image/jpeg' };
const copies = 'file:///app/documents/brenta-cloud-media';

describe('copies of uploaded media', () => {
  const reference = 'brenta-file:remote/a/b/c.jpg';
  const url = 'https://example.com/c.jpg';

  test('are downloaded once for everybody, whole or not at all', async () => {
    const files = memoryFiles({}, { [url]: content });
    const { offlineMedia } = createOfflineCopies(files);
    expect(await offlineMedia('anna', reference)).toBeNull();
    expect(await offlineMedia('anna', reference, 'https://example.com/broken')).toBeNull();
    expect(files.addresses()).toEqual([]);

    const download = jest.spyOn(files, 'download');
    const found = await Promise.all([1, 2, 3].map(() => offlineMedia('anna', reference, url)));
    expect(found).toEqual(Array(3).fill(`${copies}/anna/a_b_c.jpg`));
    expect(await offlineMedia('anna', reference)).toBe(found[0]);
    expect(download).toHaveBeenCalledTimes(1);
  });

  test('of what was sent from here are not fetched', async () => {
    const sent = 'file:///app/documents/brenta-photos/a.jpg';
    const files = memoryFiles({ [sent]: content });
    const { keepSentMedia, offlineMedia } = createOfflineCopies(files);
    await keepSentMedia('anna', reference, sent);
    expect(await offlineMedia('anna', reference, url)).toBe(`${copies}/anna/a_b_c.jpg`);
    expect(files.addresses()).toEqual([sent, `${copies}/anna/a_b_c.jpg`]);
  });

  test('of one person go when they leave, even those that are just arriving', async () => {
    const files = memoryFiles({}, { [url]: content });
    const { offlineMedia, clearOfflineAccountMedia } = createOfflineCopies(files);
    await offlineMedia('boris', reference, url);
    const arriving = offlineMedia('anna', reference, url);
    await Promise.resolve().then(() => clearOfflineAccountMedia('anna'));
    await arriving;
    expect(files.addresses()).toEqual([`${copies}/boris/a_b_c.jpg`]);
  });

  test.each(['a b', 'a//b', '..', '', 'a/é'])('a path like "%s" has none', async (path) => {
    const files = memoryFiles({}, { [url]: content });
    expect(
      await createOfflineCopies(files).offlineMedia('anna', `brenta-file:remote/${path}`, url),
    ).toBeNull();
  });
});

describe('files of the dialogue', () => {
  const reference = 'brenta-file:remote/a/plan.pdf';
  const own = 'file:///app/documents/brenta-files/plan.pdf';

  function dialogue(resolved?: string, available = true) {
    const shared: unknown[] = [];
    const files = memoryFiles(
      { 'file:///app/cache/x': content, [own]: content },
      { 'https://example.com/plan': content },
    );
    const sharing: FileSharing = {
      isAvailable: async () => available,
      open: async (address, file) => void shared.push([address, file]),
      share: async (address, { name }) => void shared.push([address, name]),
    };
    const display = { findShownAddress: async (address: string) => `shown:${address}` };
    const resolve = async () => resolved;
    return {
      shared,
      ...createFileOpener({ files, sharing, bring: resolve }),
      ...createChatFiles({ files, display, resolve }),
    };
  }

  test.each([
    ['Plan.PDF', /\/brenta-files\/\d+-[a-z\d]+\.PDF$/],
    ['no extension', /\/brenta-files\/\d+-[a-z\d]+$/],
    ['odd.', /\/brenta-files\/\d+-[a-z\d]+$/],
    ['long.abcdefghijklm', /\/brenta-files\/\d+-[a-z\d]+$/],
  ])('"%s" is kept under a name of its own', async (name, address) => {
    const file = { uri: 'file:///app/cache/x', name, size: 3, mimeType: 'application/pdf' };
    expect(await dialogue().keepChatFile(file)).toEqual({ ...file, uri: expect.stringMatching(address) });
  });

  test('only files of the application are kept', async () => {
    await expect(dialogue().keepChatFile({ uri: 'file:///etc/hosts', name: 'x' })).rejects.toThrow(
      'LOCAL_MEDIA_MISSING',
    );
  });

  test('open from the device, and are fetched when they are not there', async () => {
    const file = { name: 'План', mimeType: 'application/pdf' };
    const handed = { ...file, title: 'План' };
    const remote = dialogue('https://example.com/plan');
    await remote.openChatFile({ ...file, uri: reference });
    expect(remote.shared).toEqual([['file:///app/cache/plan.pdf', handed]]);
    const local = dialogue('file:///copy');
    await local.openChatFile({ ...file, uri: reference });
    await local.openChatFile({ ...file, uri: own });
    await local.shareChatFile({ ...file, uri: own });
    expect(local.shared).toEqual([
      ['file:///copy', handed],
      [own, handed],
      [own, 'План'],
    ]);

    await expect(dialogue().openChatFile({ ...file, uri: reference })).rejects.toThrow('File unavailable');
    await expect(dialogue('', false).openChatFile({ ...file, uri: own })).rejects.toThrow(
      'File opening unavailable',
    );
    await expect(dialogue().chatFilePreviewUri(reference)).rejects.toThrow('File unavailable');
    expect(await local.chatFilePreviewUri(reference)).toBe('shown:file:///copy');
  });
});
