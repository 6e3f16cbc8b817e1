import 'fake-indexeddb/auto';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import { secureStorage as browserSecrets } from './secureStorage.web';
import { storage as phoneStorage } from './storage';
import { storage as browserStorage } from './storage.web';
import { readable } from './storageTypes';

/** The phone's database works on several threads: what is asked first may be done last. */
jest.mock('expo-sqlite/kv-store', () => {
  const rows = new Map<string, string>();
  let delay = 12;
  const some = async () => {
    delay = (delay * 7) % 13;
    await new Promise((resolve) => setTimeout(resolve, delay));
  };
  return {
    __esModule: true,
    default: {
      getItem: (key: string) => some().then(() => rows.get(key) ?? null),
      setItem: (key: string, value: string) => some().then(() => void rows.set(key, value)),
      removeItem: (key: string) => some().then(() => void rows.delete(key)),
      multiGet: (keys: string[]) => some().then(() => keys.map((key) => [key, rows.get(key) ?? null])),
      multiSet: (entries: [string, string][]) =>
        some().then(() => entries.forEach(([key, value]) => void rows.set(key, value))),
      getAllKeys: () => some().then(() => [...rows.keys()]),
      multiRemove: (keys: string[]) => some().then(() => keys.forEach((key) => void rows.delete(key))),
    },
  };
});

describe.each([
  ['phone', phoneStorage],
  ['browser', browserStorage],
  ['tests', memoryStorage()],
])('the storage of the %s', (_name, storage) => {
  test('keeps texts as they are, and tells an empty one from none', async () => {
    const texts = { 'outbox:1:2': 'Привет\n👋🏽', empty: '', long: 'Ж'.repeat(3_000_000) };
    for (const [key, value] of Object.entries(texts)) await storage.setItem(key, value);
    for (const [key, value] of Object.entries(texts))
      expect((await storage.getItem(key)) === value).toBe(true);
    expect(await storage.getItem('missing')).toBeNull();

    expect(readable(await storage.keys()).sort()).toEqual(Object.keys(texts).sort());
    await storage.setItems(
      new Map([
        ['together', '1'],
        ['empty', '2'],
      ]),
    );
    expect(await storage.getItems(['empty', 'missing', 'together'])).toEqual(
      new Map([
        ['empty', '2'],
        ['together', '1'],
      ]),
    );
    await storage.removeItem('together');
    await storage.removeItems(['empty', 'long', 'missing']);
    await storage.removeItem('missing');
    expect(await storage.keys()).toEqual(['outbox:1:2']);
  });

  test('does everything in the order of the calls, awaited or not', async () => {
    const seen = [];
    for (let round = 0; round < 5; round++) {
      storage.setItem('draft', `${round}`);
      seen.push(storage.getItem('draft'));
      storage.removeItem('draft');
      seen.push(storage.getItem('draft'));
    }
    expect(await Promise.all(seen)).toEqual(['0', null, '1', null, '2', null, '3', null, '4', null]);
  });
});

test('secrets stay out of the listing, and a key that the phone refuses fails in the browser too', async () => {
  await browserSecrets.setItem('auth-token.1', 'secret');
  expect(await browserSecrets.getItem('auth-token.1')).toBe('secret');
  expect(await browserStorage.keys()).not.toContain('auth-token.1');
  await expect(browserSecrets.setItem('auth:token', 'secret')).rejects.toThrow('auth:token');
});
