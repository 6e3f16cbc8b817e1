import { secureStorage } from './secureStorage';

/**
 * Keeps values as Android does: all of them in one file, which it writes anew each time. If it can't write the file, it
 * still has the values in memory until the application ends, and fails only at a removal. While the keystore doesn't
 * answer, the library believes that its key is lost, and removes each value that it is asked for.
 */
const mockPhone = {
  full: false,
  hasKey: true,
  known: new Map<string, string>(),
  file: new Map<string, string>(),
};

jest.mock('expo-secure-store', () => {
  const writeFile = () => {
    if (!mockPhone.full) mockPhone.file = new Map(mockPhone.known);
    return !mockPhone.full;
  };
  return {
    getItemAsync: jest.fn(async (key: string) => {
      if (!mockPhone.hasKey && mockPhone.known.delete(key)) writeFile();
      return mockPhone.known.get(key) ?? null;
    }),
    setItemAsync: async (key: string, value: string) => {
      mockPhone.known.set(key, value);
      writeFile();
    },
    deleteItemAsync: async (key: string) => {
      if (mockPhone.known.delete(key) && !writeFile()) throw new Error('Could not delete the item');
    },
  };
});

test('a value for which the phone had no room is a failure, though its store says nothing', async () => {
  await secureStorage.setItem('session', 'old');
  mockPhone.full = true;
  await expect(secureStorage.setItem('session', 'new')).rejects.toThrow();
  expect(mockPhone.file).toEqual(new Map([['session', 'old']]));
  mockPhone.full = false;
  await secureStorage.setItem('session', 'new');
  expect(mockPhone.file).toEqual(new Map([['session', 'new']]));
});

test('whoever signs out on a full phone is gone from its disk once there is room', async () => {
  await secureStorage.setItem('session', 'anna');
  mockPhone.full = true;
  await expect(secureStorage.removeItem('session')).rejects.toThrow();
  await expect(secureStorage.removeItem('session')).rejects.toThrow();
  mockPhone.full = false;
  await secureStorage.removeItem('session');
  expect(mockPhone.file).toEqual(new Map());
});

test('a keystore that is silent for minutes is asked once, and its answer holds', async () => {
  await secureStorage.setItem('code', 'kept');
  jest.resetModules();
  jest.useFakeTimers();
  const { secureStorage: restarted }: typeof import('./secureStorage') = require('./secureStorage');
  const ask = jest.mocked(require('expo-secure-store').getItemAsync);
  ask.mockReturnValueOnce(new Promise((answer) => setTimeout(answer, 600_000, 'kept')));
  const both = Promise.all([restarted.getItem('code'), restarted.getItem('code')]);
  await jest.advanceTimersByTimeAsync(600_000);
  expect([await both, ask.mock.calls]).toEqual([['kept', 'kept'], [['code']]]);
  jest.useRealTimers();
});

test('a keystore that doesn’t answer for a moment signs nobody out who is using the application', async () => {
  await secureStorage.setItem('session', 'first');
  expect(await secureStorage.getItem('session')).toBe('first');
  mockPhone.hasKey = false;
  expect(await secureStorage.getItem('session')).toBe('first');
  mockPhone.hasKey = true;
  expect(mockPhone.file.get('session')).toBe('first');

  await secureStorage.setItem('session', 'second');
  expect(await secureStorage.getItem('session')).toBe('second');
  const late = secureStorage.getItem('session');
  await secureStorage.removeItem('session');
  await late;
  expect(await secureStorage.getItem('session')).toBeNull();
});
