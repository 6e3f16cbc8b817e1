import { deviceTime } from '@/domain/base/clocks';
import { lastingStorage } from '@/platform/storage/lastingStorage';
import { memoryFiles } from '@/platform/testing/memoryFiles';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import { createKeptFiles } from './keptFiles';

const content = { base64: 'AAAA', mimeType: 'image/jpeg' };
const documents = 'file:///app/documents';
const photo = (name: string) => `${documents}/brenta-photos/${name}`;
const copy = (name: string) => `${documents}/brenta-cloud-media/anna/${name}`;

test('nothing is removed while the storage can’t say what is still needed', async () => {
  const waiting = photo('1700000000000-waiting.jpg');
  const files = { ...memoryFiles({ [waiting]: content }), keepsCopies: true };
  const disk = memoryStorage({ 'brenta-outbox:anna:pair:item:1': JSON.stringify({ uri: waiting }) });
  const unreadable = { ...disk, keys: () => Promise.reject(new Error('The database is busy')) };
  const remove = await createKeptFiles(files, lastingStorage(unreadable)).findLeftMedia();
  await expect(remove(() => false)).rejects.toThrow('UNREADABLE');
  expect(files.addresses()).toEqual([waiting]);
});

test('a photo whose draft is sent while the storage is read goes on', async () => {
  const sent = photo('1700000000000-sent.jpg');
  const files = { ...memoryFiles({ [sent]: content }), keepsCopies: true };
  const draft = 'brenta-device:anna:pair:draft';
  const storage = memoryStorage({ 'brenta-cloud-cache:anna': '{}', [draft]: JSON.stringify({ uri: sent }) });
  const getItem = async (key: string) => {
    const text = await storage.getItem(key);
    await storage.setItem('brenta-outbox:anna:pair:item:1', JSON.stringify({ uri: sent }));
    await storage.removeItem(draft);
    return text;
  };
  const remove = await createKeptFiles(files, { ...storage, getItem }).findLeftMedia();
  await remove(() => false);
  expect(files.addresses()).toEqual([sent]);
});

test('what the camera has handed over stays for a day, in case that it was lost', async () => {
  const taken = (name: string) => `file:///app/cache/ImagePicker/${name}.jpeg`;
  const memory = memoryFiles({ [taken('old')]: content, [taken('new')]: content });
  const changedAt = (address: string) =>
    deviceTime(Date.now() - (address === taken('old') ? 25 : 23) * 3_600_000);
  const files: typeof memory = {
    ...memory,
    describe: async (address) => ({ size: 3, mimeType: 'image/jpeg', changedAt: changedAt(address) }),
  };
  const remove = await createKeptFiles(files, memoryStorage()).findLeftMedia();
  await remove(() => false);
  expect(files.addresses()).toEqual([taken('new')]);
});

test.each([true, false])('a start removes what nothing speaks of, with copies: %s', async (keepsCopies) => {
  const stays = [
    photo('1700000000000-draft.jpg'),
    copy('a_shown.jpg'),
    copy('a_message.jpg'),
    `${documents}/SQLite/storage`,
  ];
  const cached = ['file:///app/cache/a.pdf', 'file:///app/cache/recordings/1700000000000-a'];
  const goes = [photo('1700000000000-sent.jpg'), photo('1700000000000-unsent.jpg'), copy('a_deleted.jpg')];
  const stored = Object.fromEntries([...stays, ...cached, ...goes].map((address) => [address, content]));
  const files = { ...memoryFiles(stored), keepsCopies };
  const storage = memoryStorage({
    'brenta-device:anna:pair:draft': JSON.stringify({ uri: photo('1700000000000-draft.jpg') }),
    'brenta-cloud-cache:anna': JSON.stringify([{ imageUri: 'brenta-file:remote/a/message.jpg' }]),
    // A file isn't kept because of these: the address of a deleted photo, a finished upload, and a cancelled action.
    'brenta-cloud-cache:anna:pair:mediaUrls': '{"brenta-file:remote/a/deleted.jpg":"https://…"}',
    [`brenta-uploaded:anna:${photo('1700000000000-sent.jpg')}`]: 'brenta-file:remote/a/deleted.jpg',
    'brenta-outbox:anna:pair:cancelled:1': JSON.stringify({ uri: photo('1700000000000-unsent.jpg') }),
  });
  const remove = await createKeptFiles(files, storage).findLeftMedia();
  const fresh = photo('1700000000000-new.jpg');
  await files.copy(copy('a_shown.jpg'), fresh);
  await remove((address) => address === copy('a_shown.jpg'));
  expect(files.addresses().sort()).toEqual([...stays, fresh, ...(keepsCopies ? cached : [])].sort());
});
