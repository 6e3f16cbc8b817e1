import { memoryNotifications } from '@/platform/notifications/memoryNotifications';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import type { CloudCall } from '@/store/functionContract';
import { createPushRegistration, PUSH_TOKEN_KEY } from './pushRegistration';

const settled = () => new Promise((resolve) => setImmediate(resolve));

/** A device whose server answers when it is told to. */
function device(stored: Record<string, string> = {}, available = true) {
  const system = memoryNotifications('one');
  const storage = memoryStorage(stored);
  const asked: string[] = [];
  let hold: Promise<void> | undefined;
  const call = (async (operation: string, params: Record<string, string>, owner: string) => {
    const previous = params.previousToken ? ` in place of ${params.previousToken}` : '';
    asked.push(`${owner}: ${operation} ${params.token}${previous}`);
    await hold;
    if (!line.isUp) throw new Error();
  }) as unknown as CloudCall;
  const line = { isUp: true };
  const google = { isUp: true, told: 0 };
  const registration = createPushRegistration({
    call,
    async withdraw(token) {
      asked.push(`nobody: push_remove ${token}`);
      await hold;
      if (!line.isUp) throw new Error();
    },
    storage,
    push: {
      ...system.pushService,
      isAvailable: available,
      async forgetDeviceToken() {
        if (!google.isUp) throw new Error();
        google.told += 1;
      },
    },
    isAllowed: system.notifications.isAllowed,
    ensureAndroidNotificationChannel: async () => {},
    projectId: 'p',
  });
  return {
    ...registration,
    line,
    google,
    system,
    storage,
    takeAsked: () => asked.splice(0),
    /** Lets no answer through until the returned function is called. */
    holdAnswers() {
      let release = () => {};
      hold = new Promise((resolve) => {
        release = resolve;
      });
      return release;
    },
  };
}

test('the server gets a token once, and with the next one the token that it replaces', async () => {
  const { registerPush, takeAsked, system, storage, watchPushToken, holdAnswers } = device();
  const results: string[] = [];
  watchPushToken('anna', (result) => results.push(result));
  const release = holdAnswers();
  const both = [registerPush('anna'), registerPush('anna')];
  await settled();
  // The system changes its mind while the server is still thinking.
  system.setDeviceToken('two');
  system.setDeviceToken('two');
  release();
  expect(await Promise.all(both)).toEqual(['registered', 'registered']);
  expect(takeAsked()).toEqual(['anna: push_token p:one', 'anna: push_token p:two in place of p:one']);
  expect(await storage.getItem(PUSH_TOKEN_KEY)).toBe('p:two');

  system.setDeviceToken('three');
  await settled();
  await registerPush('anna');
  expect(takeAsked()).toEqual(['anna: push_token p:three in place of p:two']);
  expect(results).toEqual(['registered', 'registered']);
});

test('without permission the server forgets the token', async () => {
  const { registerPush, system, takeAsked } = device({ [PUSH_TOKEN_KEY]: 'p:old' });
  system.setAllowed(false);
  expect([await registerPush('anna'), takeAsked()]).toEqual(['denied', ['anna: push_remove p:old']]);
  const fresh = device();
  fresh.system.setAllowed(false);
  expect([await fresh.registerPush('anna'), fresh.takeAsked()]).toEqual(['denied', []]);
  await expect(device({}, false).registerPush('anna')).rejects.toThrow('PUSH_NEEDS_BUILD');
});

test('whoever leaves is registered no more, and the next one waits until the server knows', async () => {
  const { registerPush, watchPushToken, flushPushRegistration, takeAsked, holdAnswers } = device();
  watchPushToken('anna', () => {});
  expect(await registerPush('anna')).toBe('registered');
  // She signs in anew, and the server has forgotten her phone with the last session.
  watchPushToken('anna', () => {});
  const release = holdAnswers();
  const running = registerPush('anna');
  await settled();
  const leaving = flushPushRegistration('anna');
  expect(await registerPush('anna')).toBe('denied');
  watchPushToken('boris', () => {});
  const next = registerPush('boris');
  release();
  expect([await running, await leaving, await next]).toEqual(['denied', 'p:one', 'registered']);
  expect(takeAsked()).toEqual([
    'anna: push_token p:one',
    'anna: push_token p:one',
    'nobody: push_remove p:one',
    'boris: push_token p:one',
  ]);

  // Anna comes back.
  watchPushToken('anna', () => {});
  expect(await registerPush('anna')).toBe('registered');
});

test.each([
  ['stored', { [PUSH_TOKEN_KEY]: 'p:one' }, false],
  ['sent, and nobody has heard whether it has arrived', {}, true],
])(
  'who signs out without a connection gets no more notices once there is one, also after a restart: the token was %s',
  async (_what, stored, registers) => {
    jest.useFakeTimers();
    const { registerPush, flushPushRegistration, takeAsked, line, storage } = device(stored);
    line.isUp = false;
    if (registers) await registerPush('anna').catch(() => {});
    takeAsked();
    await flushPushRegistration('anna');
    await jest.advanceTimersByTimeAsync(1000);
    expect(new Set(takeAsked())).toEqual(new Set(['nobody: push_remove p:one']));

    const restarted = device(Object.fromEntries(await storage.getItems(await storage.keys())));
    await jest.advanceTimersByTimeAsync(60_000);
    expect(restarted.takeAsked()).toEqual(['nobody: push_remove p:one']);
    jest.useRealTimers();
  },
);

test('the push service and the server both hear that somebody has left, whichever is out of reach', async () => {
  jest.useFakeTimers();
  for (const lost of ['line', 'google'] as const) {
    const phone = device();
    await phone.registerPush('anna');
    phone.takeAsked();
    phone[lost].isUp = false;
    await phone.flushPushRegistration('anna');
    await jest.advanceTimersByTimeAsync(0);
    expect(phone.takeAsked()).toEqual(['nobody: push_remove p:one']);
    expect(phone.google.told).toBe(lost === 'line' ? 1 : 0);
    phone[lost].isUp = true;
    await jest.advanceTimersByTimeAsync(60_000);
    expect(phone.takeAsked()).toEqual(lost === 'line' ? ['nobody: push_remove p:one'] : []);
    expect(phone.google.told).toBeGreaterThan(0);
    expect(await phone.storage.keys()).toEqual([]);
  }
  jest.useRealTimers();
});

test('what an earlier run has left is withdrawn when nobody is here any more', async () => {
  const phone = device({ [PUSH_TOKEN_KEY]: 'p:one' });
  await phone.flushPushRegistration('');
  await settled();
  await phone.flushPushRegistration('');
  await settled();
  expect(phone.takeAsked()).toEqual(['nobody: push_remove p:one']);
});

test('whoever signs in while the server is out of reach keeps their notices when it hears who has left', async () => {
  jest.useFakeTimers();
  const phone = device();
  await phone.registerPush('anna');
  phone.line.isUp = false;
  await phone.flushPushRegistration('anna');
  phone.watchPushToken('boris', () => {});
  // The server may have taken it: only its answer is known to be lost.
  await phone.registerPush('boris').catch(() => {});
  phone.line.isUp = true;
  await jest.advanceTimersByTimeAsync(60_000);
  expect(phone.takeAsked().slice(-2)).toEqual(['nobody: push_remove p:one', 'boris: push_token p:one']);
  jest.useRealTimers();
});

test('a phone that is ended in the middle of it still withdraws the token of who has left', async () => {
  const phone = device();
  phone.holdAnswers();
  void phone.registerPush('anna');
  await settled();
  void phone.flushPushRegistration('anna');
  await settled();
  const next = device(Object.fromEntries(await phone.storage.getItems(await phone.storage.keys())));
  await settled();
  expect(next.takeAsked()).toEqual(['nobody: push_remove p:one']);
});
