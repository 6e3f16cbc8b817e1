/*
 * Runs accounts against a test server and checks what a person sees, what the server is asked and
 * what stays on the device. The server and `accounts` are started once and shared by the tests,
 * with a reset after each one. Handing one device's disk to a further `start` plays a restart or a
 * second browser window, and `setFate` decides how requests fare. Expected states are awaited
 * through `until`, while fixed pauses give unwanted effects time to show.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { chunkedStorage } from '@/cloud/client/chunkedStorage';
import type { Reminder } from '@/cloud/notifications/reminders';
import type { newDisk } from '@/cloud/testing/accountDevice';
import { offline, online, openAccounts } from '@/cloud/testing/accounts';
import { startTestServer, type TestServer } from '@/server/testing/testServer';
import { scopeKey } from './accountCore';
import { expiredSessionMessage } from './accountErrors';
import { snapshotKey } from './snapshotCache';

let server: TestServer;
let accounts: Awaited<ReturnType<typeof openAccounts>>;
beforeAll(async () => {
  server = await startTestServer();
  accounts = await openAccounts(server.url);
});
afterEach(() => accounts.reset());
afterAll(async () => {
  accounts.close();
  await server.close();
});

const daily: Reminder = {
  id: 'ritual',
  title: '',
  body: '',
  target: {},
  trigger: { kind: 'daily', hour: 20 },
};

/** Makes the device believe that its session has run out. */
async function outdateSession({ secureStorage }: ReturnType<typeof newDisk>) {
  const key = 'sb-brenta-test-auth-token';
  const stored = chunkedStorage(secureStorage);
  const session = JSON.parse((await stored.getItem(key)) ?? '');
  // `expires_at` counts seconds since 1970, so 1 is long past. The refresh token is left as it
  // was, so the session can still be renewed if the server allows it.
  await stored.setItem(key, JSON.stringify({ ...session, expires_at: 1 }));
}

test('whoever was signed in sees their account at once, without any network', async () => {
  const { startAs, start, setFate } = accounts;
  const [anna] = await server.newPair();
  const first = await startAs(anna);
  expect(first.account.state().snapshot?.pair?.connected).toBe(true);
  first.setLifecycle('background');
  await pause(0);
  expect(await first.storage.getItem(snapshotKey(anna.id))).toContain('Борис');
  first.end();

  setFate(offline);
  const second = start(first.disk);
  await second.until(({ snapshot, remote }) => snapshot && remote);
  expect(second.account.state()).toMatchObject({ loading: false, snapshot: { profile: { id: anna.id } } });
  await second.until(({ error }) => error);
  // `load` sets the error before its promise has settled, and `refresh` returns that same promise
  // while it is under way. The pause lets it be cleared, or the next `refresh` could join the
  // failed request and reject.
  await pause(0);
  setFate(online);
  await second.account.refresh();
  expect(second.account.state().error).toBe('');
  second.end();

  // The device is too busy to read its copy at first.
  setFate(offline);
  const { getItem } = first.disk.storage;
  const refused: string[] = [];
  // Just the first read of the copy fails. `open` then asks the server, which is out of reach, and
  // reads the copy a second time, so the snapshot awaited below comes from that second try.
  const busy = async (key: string) => {
    if (key !== snapshotKey(anna.id) || refused.includes(key)) return getItem(key);
    refused.push(key);
    throw new Error('locked');
  };
  const later = start({ ...first.disk, storage: { ...first.disk.storage, getItem: busy } });
  await later.until(({ snapshot }) => snapshot);
  expect(refused).toHaveLength(1);
  later.end();

  // The user's pair has changed since, so what the device remembers is no longer theirs.
  setFate(offline);
  // `showCopy` reads this number before it offers the copy to `acceptSnapshot`. Being above the
  // copy's `pair_scope_version`, it makes the copy out of date, and offline nothing else can fill
  // the snapshot.
  await first.disk.storage.setItem(scopeKey(anna.id), '1000000');
  const third = start(first.disk);
  await third.until(({ error }) => error);
  expect(third.account.state().snapshot).toBeUndefined();
});

test('the server hears of the time zone only when it is another one', async () => {
  const { startAs, requests } = accounts;
  const anna = await server.newPhone('Анна');
  const device = await startAs(anna);
  expect(device.takeAsked()).toContain('bootstrap');
  await anna.call('profile', { timezone: 'Asia/Omsk' });
  await device.account.refresh();
  // The other phone has set Omsk, so `bootstrap` brings a zone unlike this device's Moscow, and
  // `load` follows it with `profile`. Below, the zones agree and the two simultaneous refreshes
  // share one request, which leaves a single `bootstrap`.
  expect(device.takeAsked()).toEqual(['bootstrap', 'profile']);
  expect(device.account.state().snapshot?.profile.timezone).toBe('Europe/Moscow');
  await Promise.all([device.account.refresh(), device.account.refresh()]);
  expect([device.takeAsked(), requests.length > 0]).toEqual([['bootstrap'], true]);
});

describe('signing out', () => {
  test('ends the session on the device, however the network is', async () => {
    const { startAs, start, setFate } = accounts;
    const [anna] = await server.newPair();
    const device = await startAs(anna);
    device.push.watchPushToken(anna.id, () => {});
    await device.push.registerPush(anna.id);
    await device.reminders.scheduleRitualReminders(true, [daily]);

    setFate(offline);
    const began = Date.now();
    await device.account.signOut();
    expect(Date.now() - began).toBeLessThan(2000);
    expect(device.account.state()).toMatchObject({ session: undefined, loading: false, authNotice: '' });
    expect(device.system.planned()).toEqual([]);

    // Nobody is signed in again when the application comes to the foreground or is started anew.
    setFate(online);
    device.setLifecycle('background');
    device.setLifecycle('active');
    await pause(300);
    expect(device.account.state().session).toBeUndefined();
    device.end();
    const next = start(device.disk);
    await next.until(({ resolved }) => resolved);
    await pause(300);
    expect(next.account.state()).toMatchObject({ session: undefined, loading: false });
  });

  test.each([
    ['ends the session on the server as well, and the notices to the device', true],
    ['ends the notices also when there is no connection until the next start', false],
  ])('%s', async (_what, isUp) => {
    const { startAs, start, setFate, requests } = accounts;
    const [anna, boris] = await server.newPair();
    await anna.send({ type: 'NOTIFICATIONS', enabled: true });
    const device = await startAs(anna);
    const write = (text: string) =>
      boris.send({ type: 'MESSAGE', message: { id: text, from: 'partner', text, time: '12:00' } });
    const notices = () => server.log.filter((text) => /^Push notice.*(раз|два)/.test(text)).length;
    // The server's log is shared by the tests, so notices are counted from a baseline. If `before`
    // is 0, the first message raises the count to 1, and it must still be 1 after the second one,
    // which is sent after signing out.
    const before = notices();
    await device.push.registerPush(anna.id);
    await write('раз');
    while (notices() === before) await pause(20);

    // The token is read before signing out, because the state has no session afterwards. With it,
    // the loop below can tell when the server refuses to renew this session.
    const refresh_token = device.account.state().session?.refresh_token ?? '';
    if (!isUp) setFate(offline);
    await device.account.signOut();
    if (isUp) {
      const isOver = async () => (await device.client.auth.refreshSession({ refresh_token })).error !== null;
      while (!(await isOver())) await pause(20);
    } else {
      await pause(100);
      device.end();
      setFate(online);
      // The list of requests is emptied before the restart on the same disk, so that a match in it
      // proves that the new start has called the server, which couldn't be reached during the
      // sign-out.
      requests.length = 0;
      start(device.disk);
      while (!requests.some((path) => path.endsWith('/brenta'))) await pause(20);
    }
    await pause(200);
    await write('два');
    await pause(200);
    expect(notices()).toBe(before + 1);
  });

  test('ends it in every window of the browser, and leaves nobody a dialogue to read', async () => {
    const [anna] = await server.newPair();
    const first = await accounts.startAs(anna);
    await first.account.refresh();
    const second = accounts.start(first.disk);
    await second.until(({ snapshot }) => snapshot);
    await first.account.signOut();
    // Nobody calls `signOut` on the second account: it was started on the same disk and has to
    // find out by itself. It must show no `authNotice` either, since the person asked for this.
    await second.until(({ session, snapshot }) => !session && !snapshot);
    expect(second.account.state().authNotice).toBe('');
  });

  test.each([
    ['still holds', false],
    ['has run out', true],
  ])(
    'goes the same way for a person whose session has ended elsewhere, and whose token %s',
    async (_what, late) => {
      const { startAs } = accounts;
      const anna = await server.newPhone('Анна');
      const device = await startAs(anna);
      await device.reminders.scheduleRitualReminders(true, [daily]);
      // A new password ends all other sessions.
      await anna.client.auth.updateUser({ password: 'battery staple' });
      if (late) await outdateSession(device.disk);
      await device.account.refresh().catch(() => {});
      await device.until(({ authNotice }) => authNotice === expiredSessionMessage);
      expect(device.account.state()).toMatchObject({ session: undefined, snapshot: undefined });
      await pause(50);
      expect(device.system.planned()).toEqual([]);
      // Nothing of the ended session is left, which could keep the next person from signing in.
      expect(await device.client.auth.getSession()).toEqual({ data: { session: null }, error: null });
      expect(await device.disk.secureStorage.keys()).toEqual([]);
    },
  );
});

test('a session that has ended takes no newer one along, which another window has begun meanwhile', async () => {
  let isSlow = true;
  accounts.setFate((path) => (isSlow && path.includes('refresh_token') ? 'is slow' : 'passes'));
  const anna = await server.newPhone('Анна');
  const email = (await anna.client.auth.getSession()).data.session?.user.email ?? '';
  const first = await accounts.startAs(anna);
  const second = accounts.start(first.disk);
  await second.until(({ snapshot, loading }) => snapshot && !loading);
  first.end();
  await anna.client.auth.updateUser({ password: 'battery staple' });

  const late = second.account.refresh();
  // Waits until the renewal has been sent. Only then does the other window sign in, so that a
  // newer session is stored while the old renewal is still under way. The client of `first` is
  // used for that even after `end`.
  while (!accounts.requests.some((path) => path.includes('refresh_token'))) await pause(5);
  isSlow = false;
  await first.client.auth.signInWithPassword({ email, password: 'battery staple' });
  await late;
  expect(second.account.state()).toMatchObject({ session: { user: { id: anna.id } }, authNotice: '' });
  expect((await first.client.auth.getSession()).data.session).not.toBeNull();
});

test('reminders that have outlived their user go at the next start', async () => {
  const device = accounts.start(undefined, ({ reminders }) => {
    void reminders.scheduleRitualReminders(true, [daily]);
  });
  await device.until(({ resolved }) => resolved);
  await pause(50);
  expect(device.system.planned()).toEqual([]);
});

test('another user gets nothing of what was under way for the one before', async () => {
  const { startAs, signIn } = accounts;
  const [anna, boris] = await server.newPair();
  const device = await startAs(anna);
  const { account } = device;
  const release = device.holdAnswers();
  // These three are begun for Anna while answers are held back. Once the owner has changed,
  // `wanted` answers false, and a late reply to `refresh` is dropped. `allSettled` lets the test
  // go on even if some of them reject.
  const late = Promise.allSettled([
    account.refresh(),
    account.saveProfile('Аннушка'),
    account.finishNotifications(),
  ]);
  await pause(200);
  await account.signOut();
  const shown = new Set<unknown>();
  account.subscribe(() => shown.add(account.state().snapshot?.profile.id));
  release();
  await signIn(device, boris);
  await late;
  // A set keeps the order of first insertion: nobody after the sign-out, then Boris. Anna's id
  // would turn up here if a late reply were shown.
  expect([...shown]).toEqual([undefined, boris.id]);
  expect(account.state().error).toBe('');
  expect(device.analyticsOwners).toEqual([null, anna.id, null, boris.id]);
  // The template turns a missing copy into text, so the check works whether the copy is gone or
  // merely old.
  expect(`${await device.disk.storage.getItem(snapshotKey(anna.id))}`).not.toContain('Аннушка');
});

test('a session that has run out is renewed once for everybody who needs it', async () => {
  const { startAs, start, requests } = accounts;
  const [anna] = await server.newPair();
  const first = await startAs(anna);
  first.end();
  await outdateSession(first.disk);

  // The array is emptied in place, because `accounts` goes on adding to this same one. The single
  // renewal counted below has to serve the start itself and all ten calls.
  requests.length = 0;
  const second = start(first.disk);
  const calls = Array.from({ length: 10 }, () => second.call('bootstrap', {}, anna.id));
  for (const { profile } of await Promise.all(calls)) expect(profile.id).toBe(anna.id);
  await second.until(({ snapshot, loading }) => snapshot && !loading);
  expect(requests.filter((path) => path.includes('refresh_token'))).toHaveLength(1);
});
