import { memoryFiles } from '@/platform/testing/memoryFiles';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import { createKeptFiles } from './keptFiles';

const content = { base64: 'AAAA', mimeType: 'image/jpeg' };
const documents = 'file:///app/documents';
const photo = (name: string) => `${documents}/brenta-photos/${name}`;
const copy = (name: string) => `${documents}/brenta-cloud-media/anna/${name}`;

test.each([true, false])('a start removes what nothing speaks of, with copies: %s', async (keepsCopies) => {
  const fresh = photo(`${Date.now()}-new.jpg`);
  const stays = [
    photo('1700000000000-draft.jpg'),
    fresh,
    copy('a_shown.jpg'),
    copy('a_message.jpg'),
    `${documents}/SQLite/storage`,
  ];
  const cached = ['file:///app/cache/a.pdf', 'file:///app/cache/recordings/1700000000000-a'];
  const goes = [photo('1700000000000-sent.jpg'), copy('a_deleted.jpg')];
  const stored = Object.fromEntries([...stays, ...cached, ...goes].map((address) => [address, content]));
  const files = { ...memoryFiles(stored), keepsCopies };
  const storage = memoryStorage({
    'brenta-device:anna:pair:draft': JSON.stringify({ uri: photo('1700000000000-draft.jpg') }),
    'brenta-cloud-cache:anna': JSON.stringify([{ imageUri: 'brenta-file:remote/a/message.jpg' }]),
    // That it has been sent once keeps nothing.
    [`brenta-uploaded:anna:${photo('1700000000000-sent.jpg')}`]: 'brenta-file:remote/a/deleted-long-ago.jpg',
  });
  await createKeptFiles(files, storage).clearLeftMedia((address) => address === copy('a_shown.jpg'));
  expect(files.addresses().sort()).toEqual([...stays, ...(keepsCopies ? cached : [])].sort());
});
