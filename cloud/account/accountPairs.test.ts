import { setTimeout as pause } from 'node:timers/promises';
import type { AccountDevice } from '@/cloud/testing/accountDevice';
import { offline, online, openAccounts } from '@/cloud/testing/accounts';
import { mailedCode } from '@/server/testing/mailedCode';
import { live, startTestServer, type TestServer } from '@/server/testing/testServer';
import { chatMessage } from '@/store/testing/pairState';
import { keepTrying } from './accountTasks';
import { PENDING_CODE_KEY } from './pendingCode';
import { snapshotKey } from './snapshotCache';

let server: TestServer;
let accounts: Awaited<ReturnType<typeof openAccounts>>;
let ahead = 0;
beforeAll(async () => {
  server = await startTestServer({ now: () => Date.now() + ahead });
  accounts = await openAccounts(server.url);
});
afterEach(() => accounts.reset());
afterAll(async () => {
  accounts.close();
  await server.close();
});

/** Somebody who has signed up on the device and is still setting up. */
async function startNewcomer() {
  const device = accounts.start();
  const email = `${crypto.randomUUID()}@example.com`;
  await device.client.auth.signUp({ email, password: 'correct horse' });
  const token = mailedCode(server.log, email) ?? '';
  await device.client.auth.verifyOtp({ type: 'signup', email, token });
  await device.until(({ snapshot }) => snapshot);
  await device.account.saveProfile('Вера');
  return device;
}

const pairOf = (device: AccountDevice) => device.account.state().snapshot?.pair;
const noticesOf = ({ notices }: AccountDevice) =>
  [notices.snapshot(), ...notices.pending()].map((n) => n?.text);

test('whoever is setting up sees the partner arrive, and hears of it once', async () => {
  const { account, ...vera } = await startNewcomer();
  vera.takeAsked();
  const [first, second] = await Promise.all([account.invite(), account.invite()]);
  expect(await account.invite()).toMatchObject({ code: first.code });
  expect([first, vera.takeAsked()]).toEqual([second, ['invite_create']]);
  expect(account.state().snapshot?.pair).toMatchObject({ role: 'me', connected: false });

  const boris = await server.newPhone('Борис');
  // Gives the channel on which Вера's device hears of her pair the time to open.
  await pause(300);
  // The server answers before Борис joins, but the answer arrives only after the news that he has.
  const release = vera.holdAnswers();
  void account.refresh();
  await pause(200);
  await boris.call('invite_accept', { code: first.code });
  await pause(200);
  release();
  await vera.until(({ snapshot }) => snapshot?.pair?.connected);
  await account.refresh();
  expect(noticesOf({ ...vera, account })).toEqual(['Ваш партнёр теперь с вами в «Kerno».']);
  await expect(account.invite()).rejects.toThrow('PAIR_ALREADY_CONNECTED');
});

test('whoever stays behind is told that the partner has left', async () => {
  const phone = await server.newPhone('Анна');
  const boris = await server.newPhone('Борис');
  await boris.call('invite_accept', await phone.call('invite_create'));
  const anna = await accounts.startAs(phone);
  await anna.until(({ snapshot }) => snapshot?.pair?.connected);
  await live(phone, boris);

  const plan = await boris.call('account_action_preview');
  await boris.call('account_action', { ...plan, action: 'leave', word: 'покинуть', requestId: 'leave' });
  await anna.account.refresh();
  expect(noticesOf(anna)).toEqual(['Ты и Борис больше не пара. Общая история осталась здесь.']);

  // Анна's history with Борис isn't for Вера, so the two meet in another pair. Анна is told all the same that Вера has
  // come.
  const before = pairOf(anna)?.id;
  const vera = await server.newPhone('Вера');
  await vera.call('invite_accept', { code: (await anna.account.invite()).code });
  await anna.until(({ snapshot, loading }) => snapshot?.pair?.connected && !loading);
  expect(pairOf(anna)?.id).not.toBe(before);
  expect(noticesOf(anna)).toEqual(['Ваш партнёр теперь с вами в «Kerno».']);

  expect(await phone.call('account_action_preview')).toMatchObject({ isHost: true, staysHere: false });
  const next = await vera.call('account_action_preview');
  await vera.call('account_action', { ...next, action: 'leave', word: 'покинуть', requestId: 'leave' });
  await anna.until(({ snapshot, loading }) => snapshot?.pair?.id === before && !loading);
  const told = ['Ты и Вера больше не пара. У тебя всё, как было до этого.'];
  expect(noticesOf(anna)).toEqual(told);

  // The same, but Вера leaves while Анна's application is closed.
  await vera.call('invite_accept', { code: (await anna.account.invite()).code });
  await anna.until(({ snapshot, loading }) => snapshot?.pair?.connected && !loading);
  anna.end();
  // Gives the application the time to write its copy of the account.
  await pause(100);
  const last = await vera.call('account_action_preview');
  await vera.call('account_action', { ...last, action: 'leave', word: 'покинуть', requestId: 'last' });
  const later = accounts.start(anna.disk);
  await later.until(({ snapshot, loading }) => snapshot?.pair?.id === before && !loading);
  expect(noticesOf(later)).toEqual(told);
});

test('whoever was invited and is alone again is told that they are where they were before', async () => {
  const [anna, boris] = await server.newPair();
  const phone = await accounts.startAs(boris);
  const wish = { id: 'w', title: 'К морю', subtitle: '', category: '', done: false };
  await boris.send({ type: 'WISH_SAVE', wish });
  const plan = await anna.call('account_action_preview');
  await anna.call('account_action', { ...plan, action: 'leave', word: 'покинуть', requestId: 'leave' });
  // The phone's channel may not be open yet, so it asks itself.
  await phone.account.refresh();
  await phone.until(({ snapshot, loading }) => snapshot?.pair?.connected === false && !loading);
  expect(noticesOf(phone)).toEqual(['Ты и Анна больше не пара. У тебя всё, как было до этого.']);
  expect(phone.account.state().snapshot?.state?.wishes.map(({ title }) => title)).toEqual(['К морю']);
});

test('on the other phone of whoever has left, nothing is promised that isn’t there', async () => {
  const [anna, boris] = await Promise.all([server.newPhone('Анна'), server.newPhone('Борис')]);
  await boris.send({ type: 'NOTE_SAVE', note: { id: 'n', title: 'К морю', text: '', color: '' } });
  await boris.call('invite_accept', await anna.call('invite_create'));
  await live(anna, boris);
  const tablet = await accounts.startAs(boris);
  const plan = await boris.call('account_action_preview');
  await boris.call('account_action', { ...plan, action: 'leave', word: 'покинуть', requestId: 'leave' });
  // The tablet's channel may not be open yet, so it asks itself.
  await tablet.account.refresh();
  await tablet.until(({ snapshot, loading }) => snapshot?.pair?.connected === false && !loading);
  expect(noticesOf(tablet)).toEqual(['Ты и Анна больше не пара.']);
  // His note has stayed in their common past. Only the message that told of it is where he is now.
  const { messages, notes } = tablet.account.state().snapshot?.state ?? {};
  expect([messages?.length, notes]).toEqual([1, []]);
});

test('whoever stays where somebody was silent isn’t told that all is as before', async () => {
  const [anna, boris, gleb] = await Promise.all(
    ['Анна', 'Борис', 'Глеб'].map((name) => server.newPhone(name)),
  );
  if (!anna || !boris || !gleb) throw new Error();
  const leave = async ({ call }: typeof anna) => {
    const plan = await call('account_action_preview');
    const requestId = crypto.randomUUID();
    await call('account_action', { ...plan, action: 'leave', word: 'покинуть', requestId });
  };
  const say = (text: string) => anna.send({ type: 'MESSAGE', message: chatMessage({ id: text, text }) });
  await anna.call('invite_accept', await boris.call('invite_create'));
  await live(anna, boris);
  await leave(anna);
  await say('Себе');
  // What she says to herself after Борис isn't for Глеб, so the two begin a pair of their own.
  await gleb.call('invite_accept', await anna.call('invite_create'));
  for (const text of ['Привет', 'Ты здесь?']) await say(text);
  const phone = await accounts.startAs(anna);
  expect(await anna.call('account_action_preview')).toMatchObject({ isHost: true, staysHere: true });
  await leave(gleb);
  await phone.account.refresh();
  await phone.until(({ snapshot, loading }) => snapshot?.pair?.connected === false && !loading);
  expect(noticesOf(phone)).toEqual(['Ты и Глеб больше не пара.']);
  expect(phone.account.state().snapshot?.state?.messages.map(({ text }) => text)).toEqual([
    'Привет',
    'Ты здесь?',
  ]);
});

test('whoever has another partner than before hears of it', async () => {
  const [phone, boris, gleb] = await Promise.all(
    ['Анна', 'Борис', 'Глеб'].map((name) => server.newPhone(name)),
  );
  if (!phone || !boris || !gleb) throw new Error();
  await boris.call('invite_accept', await phone.call('invite_create'));
  const anna = await accounts.startAs(phone);
  await anna.until(({ snapshot, loading }) => snapshot?.pair?.connected && !loading);
  anna.end();
  await pause(100);
  const plan = await boris.call('account_action_preview');
  await boris.call('account_action', { ...plan, action: 'leave', word: 'покинуть', requestId: 'leave' });
  await gleb.call('invite_accept', await phone.call('invite_create'));
  const later = accounts.start(anna.disk);
  await later.until(({ snapshot, loading }) => snapshot?.pair?.partner?.nickname === 'Глеб' && !loading);
  expect(noticesOf(later)).toEqual(['Ты и Борис больше не пара. Теперь с тобой Глеб.']);
});

test('whoever finds that nobody has come after all has everything as it was, drafts included', async () => {
  const phone = await server.newPhone('Анна');
  const anna = await accounts.startAs(phone);
  const pair = pairOf(anna);
  const boris = await server.newPhone('Борис');
  await boris.call('invite_accept', await phone.call('invite_create'));
  await anna.account.refresh();
  const draft = `brenta-device:${phone.id}:${pair?.id}:me:draft:chat`;
  await anna.disk.storage.setItem(draft, 'Жду');
  const plan = await anna.account.previewAccountAction();
  await anna.account.executeAccountAction('leave', 'покинуть', plan, 'wrong');
  await anna.until(({ snapshot, loading }) => snapshot?.pair && !loading);
  expect(pairOf(anna)).toEqual(pair);
  expect(await anna.disk.storage.getItem(draft)).toBe('Жду');
});

test('an accepted invitation brings the partner, and leaving takes away what the device kept', async () => {
  const anna = await server.newPhone('Анна');
  const { code } = await anna.call('invite_create');
  const boris = await accounts.startAs(await server.newPhone('Борис'));
  const { account, disk } = boris;
  const alone = pairOf(boris)?.id;
  boris.follow(`${server.url}/?code=${code.toLowerCase()}`);
  expect(account.state().pendingCode).toBe(code);
  expect(await account.previewInvite(code)).toEqual({ nickname: 'Анна' });
  await account.acceptInvite(account.state().pendingCode);
  await boris.until(({ snapshot, loading }) => snapshot?.pair?.connected && !loading);
  expect(account.state().pendingCode).toBe('');
  // The invitation that Борис has accepted means nothing any more, and he isn't told anything.
  boris.follow(`${server.url}/?code=${code}`);
  await boris.until(({ pendingCode }) => !pendingCode);
  await pause(20);
  expect(await disk.storage.getItem(PENDING_CODE_KEY)).toBe('');
  expect(noticesOf(boris)).toEqual([]);
  // With an invitation of somebody else, he is told why he can't accept it.
  const { code: another } = await (await server.newPhone('Вера')).call('invite_create');
  boris.follow(`${server.url}/?code=${another}`);
  await boris.until(({ pendingCode }) => !pendingCode);
  await pause(20);
  expect(noticesOf(boris)).toEqual([
    'Партнёр уже подключён. Одновременно можно подключить только одного партнёра.',
  ]);

  const user = account.state().session?.user.id ?? '';
  const together = pairOf(boris)?.id ?? '';
  const ofPair = [
    `brenta-device:${user}:${together}:intro`,
    `kernomo-chat-history-v1:${user}:${together}:partner`,
    `brenta-outbox:${user}:${together}`,
    `brenta-outbox:${user}:${together}:cancelled`,
  ];
  const kept = [`brenta-device:${user}:${alone}:intro`, `brenta-cloud-onboarding-v1:${user}`];
  for (const key of [...ofPair, ...kept]) await disk.storage.setItem(key, '[]');

  const plan = await account.previewAccountAction();
  expect(plan).toMatchObject({ pairId: together, canLeave: true, hasPartner: true });
  const outdated = { ...plan, revision: Number(plan.revision) - 1 };
  await expect(account.executeAccountAction('leave', 'покинуть', outdated, 'a')).rejects.toThrow(
    'ACCOUNT_PLAN_CHANGED',
  );
  expect(await disk.storage.getItem(ofPair[0] ?? '')).toBe('[]');

  await account.executeAccountAction('leave', 'покинуть', plan, 'b');
  await boris.until(({ snapshot, loading }) => snapshot?.pair && !loading);
  expect(pairOf(boris)).toMatchObject({ connected: false, id: alone });
  const left = await disk.storage.keys();
  expect(left.filter((key) => ofPair.includes(key))).toEqual([]);
  expect(left).toEqual(expect.arrayContaining(kept));
  expect(`${await disk.storage.getItem(snapshotKey(user))}`).not.toContain(together);

  // Another user of this phone has a photo that isn't sent yet. It has to stay when this account is deleted.
  const [own, waiting] = ['own', 'waiting'].map((name) => `file:///app/documents/brenta-photos/${name}.jpg`);
  for (const photo of [own, waiting])
    await disk.files.write(`${photo}`, { text: '', mimeType: 'image/jpeg' });
  await disk.storage.setItem('brenta-outbox:somebody:pair', JSON.stringify([{ photo: waiting }]));
  await account.executeAccountAction('delete', 'удалить', await account.previewAccountAction(), 'c');
  expect(account.state()).toMatchObject({ session: undefined, loading: false, authNotice: '' });
  const gone = new RegExp(`^brenta-cloud-(?:onboarding-v1|cache):${user}`);
  expect((await disk.storage.keys()).filter((key) => gone.test(key))).toEqual([]);
  expect(disk.files.addresses()).toEqual([waiting]);
});

test.each([
  'accepts it',
  'accepts it, as the first thing that the server hears',
  'is joined by the inviter meanwhile',
  'was joined by the inviter before that',
])('whoever starts the application by an invitation and %s is told of no failure', async (course) => {
  const before = await startNewcomer();
  const own = await before.account.invite();
  const boris = await server.newPhone('Борис');
  const { code } = await boris.call('invite_create');
  await pause(300);
  before.end();
  if (course.startsWith('was')) await boris.call('invite_accept', own);
  const isFirst = course.includes('first');
  if (isFirst) accounts.setFate((path) => (path.endsWith('/brenta') ? 'is lost' : 'passes'));
  const vera = accounts.start(before.disk, (device) => {
    device.launchLink = `${server.url}/?code=${code}`;
  });
  await vera.until(({ pendingCode, snapshot, loading }) => pendingCode && snapshot && !loading);
  await vera.account.refresh().catch(() => {});
  if (isFirst) accounts.setFate(online);
  if (course.startsWith('accepts')) await vera.account.acceptInvite(code);
  if (course.startsWith('is')) await boris.call('invite_accept', own);
  await vera.until(({ pendingCode, snapshot }) => !pendingCode && snapshot?.pair?.connected);
  await pause(50);
  expect(noticesOf(vera)).toEqual(['Ваш партнёр теперь с вами в «Kerno».']);
});

test('both may open the link of their invitation once they are together', async () => {
  const [anna, boris] = await Promise.all(
    ['Анна', 'Борис'].map(async (name) => accounts.startAs(await server.newPhone(name))),
  );
  if (!anna || !boris) throw new Error();
  const { code } = await anna.account.invite();
  await boris.account.acceptInvite(code);
  for (const phone of [anna, boris]) {
    await phone.account.refresh();
    await phone.until(({ snapshot, loading }) => snapshot?.pair?.connected && !loading);
    phone.follow(`${server.url}/?code=${code}`);
    await phone.until(({ pendingCode }) => !pendingCode);
  }
  await pause(20);
  expect([noticesOf(anna), noticesOf(boris)]).toEqual([['Ваш партнёр теперь с вами в «Kerno».'], []]);
});

test('an invitation waits until the server has said whether the former partner is still there', async () => {
  const [anna, phone] = await server.newPair();
  const boris = await accounts.startAs(phone);
  accounts.setFate(offline);
  const plan = await anna.call('account_action_preview');
  await anna.call('account_action', { ...plan, action: 'leave', word: 'покинуть', requestId: 'leave' });
  const { code } = await (await server.newPhone('Вера')).call('invite_create');
  accounts.setFate(online);
  expect(pairOf(boris)?.connected).toBe(true);
  boris.follow(`${server.url}/?code=${code}`);
  await boris.until(({ snapshot, loading }) => snapshot?.pair?.connected === false && !loading);
  await pause(20);
  expect(boris.account.state().pendingCode).toBe(code);
  expect(noticesOf(boris)).toEqual([expect.stringContaining('Ты и Анна больше не пара.')]);
});

test('a phone whose account was deleted elsewhere keeps nothing of it, also one that comes back late', async () => {
  let late: AccountDevice | undefined;
  let asked = 0;
  accounts.setFate((path) => {
    const { resolved, session } = late?.account.state() ?? {};
    if (!resolved || session || !path.endsWith('/brenta')) return 'passes';
    // The phone has just heard that its session has ended, and its first question why gets lost.
    asked += 1;
    return asked > 1 ? 'passes' : 'is lost';
  });
  const [anna, boris] = await server.newPair();
  const awake = await accounts.startAs(anna);
  const asleep = await accounts.startAs(anna);
  await boris.send({ type: 'MESSAGE', message: { id: 'm', from: 'partner', text: 'Секрет', time: '12:00' } });
  for (const device of [awake, asleep]) {
    await device.storage.setItem(`brenta-device:${anna.id}:pair:me:draft`, '"Секрет"');
    await device.account.refresh();
  }
  asleep.end();
  const keysOf = async ({ storage }: AccountDevice) =>
    (await storage.keys()).filter((key) => key.includes(anna.id));
  expect(await keysOf(asleep)).not.toEqual([]);

  const plan = await anna.call('account_action_preview');
  await anna.call('account_action', { ...plan, action: 'delete', word: 'удалить', requestId: 'gone' });
  await awake.until(({ deleted }) => deleted);
  // The other phone is started only after its token has expired.
  ahead = 2 * 3_600_000;
  late = accounts.start(asleep.disk);
  await late.until(({ deleted }) => deleted);
  expect(asked).toBe(2);
  ahead = 0;
  for (const device of [awake, late]) {
    while ((await keysOf(device)).length > 0) await pause(20);
    expect(device.account.state()).toMatchObject({ session: undefined, authNotice: '' });
  }
});

test('another pair gets nothing of what was under way for the one before', async () => {
  const anna = await server.newPhone('Анна');
  const { code } = await anna.call('invite_create');
  const phone = await server.newPhone('Борис');
  const boris = await accounts.startAs(phone);
  const before = pairOf(boris)?.id;
  // The channel on which the server tells of the new pair may just be opening.
  await pause(300);
  const release = boris.holdAnswers();
  const late = Promise.allSettled([boris.account.refresh(), boris.account.saveProfile('Боря')]);
  while (boris.takeAsked().length) await pause(100);
  // Борис joins Анна's pair on another device.
  await phone.call('invite_accept', { code });
  await boris.until(({ snapshot }) => !snapshot);
  const shown = new Set<unknown>();
  boris.account.subscribe(() => shown.add(pairOf(boris)?.id));
  release();
  await late;
  await boris.until(({ snapshot, loading }) => snapshot && !loading);
  expect(pairOf(boris)?.connected).toBe(true);
  expect(shown).not.toContain(before);
});

test('an answer from before the last change of the pair changes nothing back', async () => {
  const { account } = await accounts.startAs(await server.newPhone('Анна'));
  const { snapshot: before } = account.state();
  if (!before?.pair) throw new Error('There is no pair');
  const { profile, pair } = before;
  const pair_scope_version = Number(profile.pair_scope_version) + 1;
  const next = { ...before, profile: { ...profile, pair_scope_version }, pair: { ...pair, id: 'next' } };
  expect([account.acceptSnapshot(next), account.acceptSnapshot(before)]).toEqual([true, false]);
  expect(account.state().snapshot?.pair?.id).toBe('next');
});

test('a pair that the server no longer knows is left, more and more patiently', async () => {
  const [, boris] = await server.newPair();
  const device = await accounts.startAs(boris);
  const read = () => device.account.state().remote?.read(new AbortController().signal);
  const before = device.account.state().remote;
  await read();
  device.takeAsked();
  device.refusals.set('state', 'PAIR_CHANGED');
  await expect(read()).rejects.toThrow('PAIR_CHANGED');
  expect(device.account.state()).toMatchObject({ loading: true, remote: undefined });
  await device.until(({ remote, loading }) => remote && !loading);
  expect(device.account.state().remote).not.toBe(before);
  expect(device.takeAsked()).toEqual(['state', 'bootstrap']);

  await read();
  await expect(read()).rejects.toThrow('PAIR_CHANGED');
  const refusedAt = performance.now();
  await device.until(({ remote, loading }) => remote && !loading);
  expect(device.takeAsked()).toEqual(['state', 'bootstrap']);
  expect(performance.now() - refusedAt).toBeGreaterThan(490);
});

test('an invitation waits until another one starts the application, also while somebody signs in elsewhere', async () => {
  const code = 'ABCDEF';
  const pending = async (launchLink: string | null) => {
    const device = accounts.start(undefined, (prepared) => {
      prepared.launchLink = launchLink;
      void prepared.storage.setItem(PENDING_CODE_KEY, 'WAITED');
    });
    await pause(20);
    return device.account.state().pendingCode;
  };
  expect(await pending(null)).toBe('WAITED');
  expect(await pending(`brenta://join?code=${code}`)).toBe(code);
  expect(await pending('brenta://auth/callback?code=9b4e28ba-2fa1-11d2-883f-0016d3cca427')).toBe('WAITED');
});

test('a first load is tried again at once when the person returns, and never behind their back', async () => {
  jest.useFakeTimers();
  // Delays are random. With this, each has its full length.
  const chance = jest.spyOn(Math, 'random').mockReturnValue(1);
  let state: 'active' | 'background' = 'active';
  let returned = () => {};
  let tries = 0;
  const stop = keepTrying(
    async () => {
      tries += 1;
      throw new Error('NETWORK_UNAVAILABLE');
    },
    {
      lifecycle: () => state,
      watchLifecycle(listener) {
        returned = () => listener('active');
        return () => {};
      },
    },
  );
  const pass = async (seconds: number) => {
    await jest.advanceTimersByTimeAsync(seconds * 1000);
    return tries;
  };
  expect([await pass(0.9), await pass(0.1), await pass(2), await pass(4)]).toEqual([0, 1, 2, 3]);
  state = 'background';
  expect(await pass(100)).toBe(3);
  state = 'active';
  returned();
  expect([await pass(0), await pass(29), await pass(1)]).toEqual([4, 4, 5]);
  stop();
  expect(await pass(100)).toBe(5);
  chance.mockRestore();
  jest.useRealTimers();
});
