import { memoryStorage } from '@/platform/testing/memoryStorage';
import { removeLocalArchive } from './localArchive';

test('only what is left of versions without an account goes', async () => {
  const kept = ['brenta-outbox:anna:pair', 'brenta-web-draft:anna', 'brenta-local-v1:more'];
  const gone = ['brenta-local-v1', 'brenta-onboarding-draft-v1', 'brenta-web-draft:local:note'];
  const storage = memoryStorage(Object.fromEntries([...kept, ...gone].map((key) => [key, ''])));
  await removeLocalArchive(storage);
  expect(await storage.keys()).toEqual(kept);
});
