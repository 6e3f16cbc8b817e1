import { memoryStorage } from '@/platform/testing/memoryStorage';
import { createAccountCore } from './accountCore';
import type { AccountServices } from './accountServices';
import { createAccountSession } from './accountSession';

test('a keystore that never answers is told of, and a late answer still signs in', async () => {
  jest.useFakeTimers();
  const session = { user: { id: 'anna' } };
  let answer = (_: unknown) => {};
  const keystore = new Promise((resolve) => {
    answer = resolve;
  });
  const auth = {
    onAuthStateChange: () => ({ data: { subscription: { unsubscribe() {} } } }),
    getSession: () => keystore.then(() => ({ data: { session }, error: null })),
  };
  const services = {
    getCloudClient: () => ({ auth }),
    readPersistedCloudSession: () => keystore,
    foreground: { watchLifecycle: () => () => {} },
    storage: memoryStorage(),
  } as unknown as AccountServices;
  const core = createAccountCore(services);
  const stop = createAccountSession(core, services).follow();

  await jest.advanceTimersByTimeAsync(20_000);
  expect(core.state.get()).toMatchObject({ resolved: false, error: expect.stringMatching(/^Не удалось/) });
  answer(session);
  await jest.advanceTimersByTimeAsync(0);
  expect(core.state.get()).toMatchObject({ resolved: true, error: '', session });
  stop();
  jest.useRealTimers();
});

test('on a full phone, whoever signs in while room is made for the end of the last session stays', async () => {
  let tell = (_event: string, _session: unknown) => {};
  const auth = {
    onAuthStateChange(listener: typeof tell) {
      tell = listener;
      return { data: { subscription: { unsubscribe() {} } } };
    },
    getSession: async () => ({ data: { session: null }, error: null }),
  };
  const forgetCloudSession = jest.fn(async () => false);
  let makeRoom = () => {};
  const services = {
    getCloudClient: () => ({ auth }),
    readPersistedCloudSession: async () => undefined,
    forgetCloudSession,
    clearOfflineAccountMedia: () =>
      new Promise<void>((resolve) => {
        makeRoom = resolve;
      }),
    foreground: { watchLifecycle: () => () => {} },
    storage: memoryStorage(),
  } as unknown as AccountServices;
  const core = createAccountCore(services);
  const session = createAccountSession(core, services);
  const stop = session.follow();
  tell('SIGNED_IN', { user: { id: 'anna' } });
  const ending = session.end();
  await new Promise(setImmediate);
  tell('SIGNED_IN', { user: { id: 'boris' } });
  makeRoom();
  await ending;
  expect(core.state.get().session?.user.id).toBe('boris');
  expect(forgetCloudSession).toHaveBeenCalledTimes(1);
  stop();
});
