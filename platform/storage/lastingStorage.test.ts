import { memoryStorage } from '@/platform/testing/memoryStorage';
import { deviceRoom, lastingStorage } from './lastingStorage';
import { UNREADABLE } from './storageTypes';

beforeEach(() => {
  jest.useFakeTimers();
});
afterEach(() => {
  jest.useRealTimers();
});

/** Reads the key `a` in each way that a storage has. */
async function readings(disk: ReturnType<typeof memoryStorage>) {
  const storage = lastingStorage(disk);
  const reads = Promise.all([storage.getItem('a'), storage.keys(), storage.getItems(['a'])]);
  await jest.advanceTimersByTimeAsync(5000);
  return reads;
}

test.each<[string, number, Error, unknown]>([
  ['busy for a moment is waited for', 250, new Error('locked'), ['1', ['a'], new Map([['a', '1']])]],
  ['broken is not empty', 60_000, new Error('I/O'), [UNREADABLE, UNREADABLE, new Map([['a', UNREADABLE]])]],
  [
    'refused by a phone is waited for, too',
    250,
    new Error('Permission denied'),
    ['1', ['a'], new Map([['a', '1']])],
  ],
  [
    'closed to the page is empty',
    60_000,
    new DOMException('The user denied permission to access the database.', 'UnknownError'),
    [null, [], new Map()],
  ],
])('a disk that is %s', async (_what, milliseconds, error, expected) => {
  const disk = memoryStorage({ a: '1' });
  const end = Date.now() + milliseconds;
  const failing =
    <Given extends unknown[], Result>(read: (...given: Given) => Promise<Result>) =>
    async (...given: Given) => {
      if (Date.now() < end) throw error;
      return read(...given);
    };
  const { getItem, keys, getItems } = disk;
  const found = await readings({
    ...disk,
    getItem: failing(getItem),
    keys: failing(keys),
    getItems: failing(getItems),
  });
  expect(found).toEqual(expected);
});

test('a disk that refuses once is busy, and only one that goes on refusing is full', async () => {
  const disk = memoryStorage();
  let refusals = 1;
  const storage = lastingStorage({
    ...disk,
    async setItem(key, value) {
      refusals -= 1;
      if (refusals >= 0) throw new Error('database is locked');
      await disk.setItem(key, value);
    },
  });
  const told: unknown[] = [];
  const stop = deviceRoom.subscribe(() => told.push(deviceRoom.get().trouble));
  await storage.setItem('a', '1');
  await jest.advanceTimersByTimeAsync(1000);
  expect([await disk.getItem('a'), told.filter(Boolean)]).toEqual(['1', []]);

  refusals = 3;
  await storage.setItem('a', '2');
  await jest.advanceTimersByTimeAsync(1000);
  expect(deviceRoom.get().trouble).toBe('full');
  await jest.advanceTimersByTimeAsync(10_000);
  expect([await disk.getItem('a'), deviceRoom.get().trouble]).toEqual(['2', undefined]);
  stop();
});

test('what follows something else never reaches the disk without it', async () => {
  const disk = memoryStorage();
  let room = 0;
  const storage = lastingStorage({
    ...disk,
    async setItem(key, value) {
      if (value.length > room) throw new Error('full');
      await disk.setItem(key, value);
    },
    async setItems(values) {
      if ([...values.values()].join('').length > room) throw new Error('full');
      await disk.setItems(values);
    },
  });
  await storage.setItem('message', 'a long one');
  room = 5;
  await storage.setItem('deletion', '1', ['message']);
  await storage.setItem('another', '1');
  await jest.advanceTimersByTimeAsync(5000);
  expect([await disk.keys(), await storage.keys()]).toEqual([
    ['another'],
    ['another', 'message', 'deletion'],
  ]);
  room = 20;
  await jest.advanceTimersByTimeAsync(5000);
  expect((await disk.keys()).sort()).toEqual(['another', 'deletion', 'message']);
});

test('what was removed later never leaves the disk before what was removed first', async () => {
  const disk = memoryStorage({ message: '1', deletion: '2' });
  const refusals = ['message', 'message'];
  const storage = lastingStorage({
    ...disk,
    async removeItem(key) {
      if (key === refusals[0]) throw new Error(`full: ${refusals.shift()}`);
      await disk.removeItem(key);
    },
  });
  await storage.removeItem('message');
  await storage.removeItem('deletion');
  expect([await disk.keys(), await storage.keys()]).toEqual([['message', 'deletion'], []]);
  await jest.advanceTimersByTimeAsync(5000);
  expect(await disk.keys()).toEqual([]);
});

test('what takes the place of something else has it only once the disk has taken it', async () => {
  const disk = memoryStorage({ draft: 'Привет', other: '1' });
  let isFull = true;
  const storage = lastingStorage({
    ...disk,
    async setItem(key, value) {
      if (isFull) throw new Error('full');
      await disk.setItem(key, value);
    },
  });
  void storage.setItem('moved', 'Привет');
  await storage.removeItem('draft', ['moved']);
  await jest.advanceTimersByTimeAsync(10_000);
  expect([await disk.keys(), await storage.keys()]).toEqual([
    ['draft', 'other'],
    ['other', 'moved'],
  ]);
  // A removal makes room, and what waits takes it at once.
  isFull = false;
  await storage.removeItem('other');
  await jest.advanceTimersByTimeAsync(0);
  expect(await disk.keys()).toEqual(['moved']);
});
