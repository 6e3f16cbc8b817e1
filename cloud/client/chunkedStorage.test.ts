import { memoryStorage } from '@/platform/testing/memoryStorage';
import { chunkedStorage } from './chunkedStorage';

const chunksOf = async (storage: ReturnType<typeof memoryStorage>) => {
  const keys = (await storage.keys()).filter((key) => key !== 'session');
  return Promise.all(keys.sort().map(async (key) => (await storage.getItem(key)) ?? ''));
};

test.each([
  ['just one chunk', 'a'.repeat(1600), [1600]],
  ['one byte more', 'a'.repeat(1601), [1600, 1]],
  ['a character across the border', `${'a'.repeat(1599)}Ж`, [1599, 2]],
  ['an emoji across the border', `${'a'.repeat(1597)}👋`, [1597, 4]],
  ['nothing', '', [0]],
])('%s', async (_what, value, sizes) => {
  const device = memoryStorage();
  const storage = chunkedStorage(device);
  await storage.setItem('session', value);
  expect((await chunksOf(device)).map((chunk) => Buffer.byteLength(chunk))).toEqual(sizes);
  expect(await storage.getItem('session')).toBe(value);
  await storage.removeItem('session');
  expect(await device.keys()).toEqual([]);
});

test('whoever reads during writes gets one of the values whole', async () => {
  const device = memoryStorage();
  const storage = chunkedStorage(device, 2);
  const otherWindow = chunkedStorage(device, 2);
  await storage.setItem('session', 'aaaaaa');
  const seen: Promise<string | null>[] = [];
  for (const value of ['bbbbbbbb', 'cc', 'dddddd']) {
    void storage.setItem('session', value);
    for (let i = 0; i < 20; i += 1) {
      seen.push(storage.getItem('session'), otherWindow.getItem('session'));
      await null;
    }
  }
  const values = new Set(await Promise.all(seen));
  expect([...values].filter((value) => !/^(a{6}|b{8}|cc|d{6})$/.test(`${value}`))).toEqual([]);
  expect((await chunksOf(device)).join('')).toBe('dddddd');
});

test('what is read again and again is fetched once, until another window writes', async () => {
  const device = memoryStorage();
  await chunkedStorage(device, 2).setItem('session', 'aaaaaa');
  const getItem = jest.spyOn(device, 'getItem');
  const storage = chunkedStorage(device, 2);
  for (let time = 0; time < 3; time += 1) expect(await storage.getItem('session')).toBe('aaaaaa');
  expect(getItem).toHaveBeenCalledTimes(1 + 3 + 2);
  const otherWindow = chunkedStorage(device, 2);
  await otherWindow.setItem('session', 'bb');
  expect(await storage.getItem('session')).toBe('bb');
  await otherWindow.removeItem('session');
  expect(await storage.getItem('session')).toBeNull();
});

test('a write that fails leaves what was there', async () => {
  const device = memoryStorage();
  const storage = chunkedStorage(device, 2);
  await storage.setItem('session', 'good');
  await expect(storage.setItem('session', 'x'.repeat(511))).rejects.toThrow('Session too large');

  const { setItem } = device;
  device.setItem = async (key, value) => {
    if (value === 'b') throw new Error('full');
    await setItem(key, value);
  };
  await expect(storage.setItem('session', 'aaaab')).rejects.toThrow('full');
  expect(await storage.getItem('session')).toBe('good');
  expect(await chunksOf(device)).toEqual(['go', 'od']);
});

test.each([
  '',
  'x',
  'null',
  '{"g":"a","n":0}',
  '{"g":"a","n":256}',
  '{"g":"a","n":2.5}',
  '{"g":1,"n":1}',
  '{"g":"a","n":2}',
])('the manifest %s is no value', async (manifest) => {
  const device = memoryStorage({ session: manifest, 'session.a.0': 'x', 'session.1.0': 'x' });
  expect(await chunkedStorage(device).getItem('session')).toBeNull();
});

describe('a keystore that fails', () => {
  beforeEach(() => {
    jest.useFakeTimers();
  });
  afterEach(() => {
    jest.useRealTimers();
  });
  const waitedFor = async <Result>(work: Promise<Result>) => {
    const [{ status, ...outcome }] = await Promise.all([
      Promise.allSettled([work]).then(([settled]) => settled),
      jest.advanceTimersByTimeAsync(30_000),
    ]);
    return status === 'fulfilled' ? outcome : { error: `${(outcome as PromiseRejectedResult).reason}` };
  };

  /** It can't decipher `broken`, or anything, until the time is over. */
  function failing(milliseconds: number, broken?: string) {
    const device = memoryStorage({ session: '{"g":"a","n":1}', 'session.a.0': 'x' });
    const { getItem } = device;
    let end = Date.now() + milliseconds;
    device.getItem = async (key) => {
      if (Date.now() < end && key === (broken ?? key)) throw new Error('Could not decrypt the value');
      return getItem(key);
    };
    const fail = (again: number) => {
      end = Date.now() + again;
    };
    return { storage: chunkedStorage(device), fail };
  }

  test.each([250, 5000])('for %d ms at the start ends no session', async (milliseconds) => {
    const { storage } = failing(milliseconds);
    expect(await waitedFor(storage.getItem('session'))).toEqual({ value: 'x' });
  });

  test('while the phone’s clock is put right ends no session', async () => {
    const { storage, fail } = failing(0);
    fail(2000);
    const reading = storage.getItem('session');
    await jest.advanceTimersByTimeAsync(1000);
    jest.setSystemTime(Date.now() + 3_600_000);
    fail(1000);
    expect(await waitedFor(reading)).toEqual({ value: 'x' });
  });

  test('later on says so, and never that there is nothing', async () => {
    const { storage, fail } = failing(0);
    expect(await storage.getItem('session')).toBe('x');
    fail(250);
    expect(await waitedFor(storage.getItem('session'))).toEqual({ value: 'x' });
    fail(60_000);
    expect(await waitedFor(storage.getItem('session'))).toEqual({ error: 'Error: AUTH_TIMEOUT' });
  });

  test.each(['session', 'session.a.0'])('for good at %s is in nobody’s way', async (broken) => {
    const { storage, fail } = failing(Number.POSITIVE_INFINITY, broken);
    expect(await waitedFor(storage.getItem('session'))).toEqual({ value: null });
    await waitedFor(storage.setItem('session', 'new'));
    await waitedFor(storage.removeItem('session'));
    fail(0);
    expect(await storage.getItem('session')).toBeNull();
    await storage.setItem('session', 'new');
    expect(await storage.getItem('session')).toBe('new');
  });
});
