import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { cloudDevice } from '@/cloud/testing/cloudDevice';
import { startProxy } from '@/cloud/testing/proxy';
import { deviceTime } from '@/domain/base/clocks';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import { mailedCode } from '@/server/testing/mailedCode';
import { startTestServer, type TestServer } from '@/server/testing/testServer';
import { createLostReturn } from './lostReturn';
import { OAUTH_HANDOFF_KEY, oauthHandoffFrom } from './oauthHandoff';
import { createSignIn } from './signIn';
import { captureTelegramLaunch, createTelegramLaunch, resolveTelegramLaunch } from './telegramLaunch';

let server: TestServer;
let ahead = 0;
beforeAll(async () => {
  server = await startTestServer({ now: () => Date.now() + ahead });
});
afterAll(() => server.close());

const redirectAddress = 'brenta://auth/callback';
const MINUTE = 60_000;

async function newDevice(url = server.url) {
  const cloud = await cloudDevice(url);
  const storage = memoryStorage();
  const device = {
    /** What the person does on a sign-in page: the address they come back with. */
    visit: async (_address: string): Promise<string | undefined> => undefined,
    time: Date.now(),
  };
  const signIn = createSignIn({
    ...cloud,
    project: { address: 'https://brenta-test.supabase.co', key: 'sb_publishable_test', server: url },
    storage,
    webAddress: 'https://example.com/',
    redirectAddress,
    openAuthPage: (address) => device.visit(address),
    now: () => deviceTime(device.time),
  });
  const client = cloud.getCloudClient();
  if (!client) throw new Error('There is no cloud');
  return Object.assign(device, {
    client,
    ...signIn,
    user: async () => (await client.auth.getSession()).data.session?.user.email,
    handoff: async () => oauthHandoffFrom(await storage.getItem(OAUTH_HANDOFF_KEY)),
  });
}

const newEmail = () => `${crypto.randomUUID()}@example.com`;
const codeFor = (email: string) => mailedCode(server.log, email) ?? '';

async function newAccount(password = 'correct horse') {
  const device = await newDevice();
  const email = newEmail();
  await device.passwordSignUp(email, password);
  await device.confirmSignupEmail(email, codeFor(email));
  return { email, password, device };
}

test('a sign-up is confirmed with a mailed code, and an address that is taken signs in', async () => {
  const email = newEmail();
  const device = await newDevice();
  expect(await device.passwordSignUp(` ${email.toUpperCase()} `, ' spaced out ')).toBe('confirmation');
  expect(await device.user()).toBeUndefined();
  await device.confirmSignupEmail(email, ` ${codeFor(email)} `);
  expect(await device.user()).toBe(email);
  await expect(device.passwordSignUp(newEmail(), 'another person')).rejects.toThrow('ACCOUNT_CHANGED');
  await expect(device.socialSignIn('google', 'login')).rejects.toThrow('ACCOUNT_CHANGED');
  expect(await device.handoff()).toBeUndefined();

  const other = await newDevice();
  await expect(other.passwordSignUp(email, 'spaced out')).rejects.toMatchObject({
    code: 'invalid_credentials',
  });
  expect(await other.passwordSignUp(email, ' spaced out ')).toBeUndefined();
  expect(await other.user()).toBe(email);
});

const opens = async (email: string, password: string) =>
  (await newDevice()).passwordSignIn(email, password).then(
    () => true,
    ({ code }) => code,
  );

test('whoever has signed up with an address before, the password of who brings the code holds', async () => {
  const [owner, stranger] = [await newDevice(), await newDevice()];
  const email = newEmail();
  await stranger.passwordSignUp(email, 'of a stranger');
  ahead += MINUTE;
  await owner.passwordSignUp(email, 'with a typo');
  // The owner corrects the typo at once, when no second mail can be asked for yet.
  expect(await owner.passwordSignUp(email, 'correct horse')).toBe('confirmation');
  await owner.confirmSignupEmail(email, codeFor(email));
  expect(await owner.user()).toBe(email);
  const passwords = ['of a stranger', 'with a typo', 'correct horse'];
  expect(await Promise.all(passwords.map((password) => opens(email, password)))).toEqual([
    'invalid_credentials',
    'invalid_credentials',
    true,
  ]);
});

test('a sign-up that was begun on one device is finished by signing in on another', async () => {
  const email = newEmail();
  await (await newDevice()).passwordSignUp(email, 'correct horse');
  const device = await newDevice();
  expect(await opens(email, 'battery staple')).toBe('invalid_credentials');
  expect(await device.passwordSignIn(email, 'correct horse')).toBe('confirmation');
  await device.confirmSignupEmail(email, codeFor(email));
  expect([await device.user(), await opens(email, 'correct horse')]).toEqual([email, true]);
});

test('an application that was opened anew asks for the password once more', async () => {
  const email = newEmail();
  await (await newDevice()).passwordSignUp(email, 'forgotten');
  const device = await newDevice();
  await device.confirmSignupEmail(email, codeFor(email), 'correct horse');
  expect([await device.user(), await opens(email, 'correct horse')]).toEqual([email, true]);
});

test('an answer that gets lost on the way in costs nobody their account, and a wrong code stays wrong', async () => {
  const console = jest.spyOn(global.console, 'error').mockImplementation();
  const losing = new Set<string>();
  const proxy = await startProxy(server.url, (path) => {
    const lost = [...losing].find((part) => path.includes(part));
    return lost && losing.delete(lost) ? 'loses its answer' : 'passes';
  });
  const newcomer = async () => {
    const [device, email] = [await newDevice(proxy.url), newEmail()];
    await device.passwordSignUp(email, 'correct horse');
    const code = codeFor(email);
    return { device, email, code, confirm: () => device.confirmSignupEmail(email, code) };
  };

  const first = await newcomer();
  const wrong = first.code === '12345678' ? '87654321' : '12345678';
  await expect(first.device.confirmSignupEmail(first.email, wrong)).rejects.toMatchObject({
    code: 'otp_expired',
  });
  losing.add('/verify');
  await expect(first.confirm()).rejects.toMatchObject({ name: 'AuthRetryableFetchError' });
  // The code is used up, and the account has no password. So it takes another code to sign in.
  await expect(first.confirm()).rejects.toMatchObject({ code: 'otp_expired' });
  await first.device.resendSignupEmail(first.email);
  await first.device.confirmSignupEmail(first.email, codeFor(first.email));
  expect([await first.device.user(), await opens(first.email, 'correct horse')]).toEqual([first.email, true]);

  const second = await newcomer();
  losing.add('/user');
  await expect(second.confirm()).rejects.toMatchObject({ name: 'AuthRetryableFetchError' });
  await second.confirm();
  expect(await second.device.user()).toBe(second.email);
  proxy.close();
  console.mockRestore();
});

test('whoever comes back while a code is on its way needs no second one, also after a restart', async () => {
  const email = newEmail();
  await (await newDevice()).passwordSignUp(email, 'correct horse');
  const device = await newDevice();
  expect(await device.passwordSignUp(email, 'correct horse')).toBe('confirmation');
  await device.confirmSignupEmail(email, codeFor(email));
  expect(await device.user()).toBe(email);

  const forgetful = await newDevice();
  for (const recovery of [forgetful.createPasswordRecovery(), forgetful.createPasswordRecovery()]) {
    await recovery.request(email);
  }
});

test('a sign-up that was finished elsewhere keeps the password of the one who finished it', async () => {
  const email = newEmail();
  const [older, newer] = [await newDevice(), await newDevice()];
  await older.passwordSignUp(email, 'of the morning');
  ahead += MINUTE;
  await newer.passwordSignUp(email, 'of the evening');
  await newer.confirmSignupEmail(email, codeFor(email));

  ahead += MINUTE;
  expect(await older.resendSignupEmail(email)).toBe(true);
  expect(await older.resendSignupEmail(email)).toBe(false);
  await older.confirmSignupEmail(email, codeFor(email));
  expect([await older.user(), await opens(email, 'of the evening')]).toEqual([email, true]);
});

test('whoever waits for a mail that could not be sent is told so', async () => {
  const console = jest.spyOn(global.console, 'error').mockImplementation();
  // The statuses with which the service answers when the mail server refuses a mail, and when it doesn't answer.
  let status = 500;
  const failing = createServer((_request, reply) => {
    const problem = { code: 'unexpected_failure', message: 'Error sending confirmation email' };
    reply.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(problem));
  }).listen(0, '127.0.0.1');
  await once(failing, 'listening');
  const device = await newDevice(`http://127.0.0.1:${(failing.address() as AddressInfo).port}`);
  const email = newEmail();
  const asking = [
    () => device.passwordSignUp(email, 'correct horse'),
    () => device.resendSignupEmail(email),
    () => device.createPasswordRecovery().request(email),
  ];
  for (status of [500, 504]) {
    for (const ask of asking) await expect(ask()).rejects.toThrow('MAIL_FAILED');
  }
  failing.close();
  console.mockRestore();
});

test('a mailed code alone signs in as well', async () => {
  const email = newEmail();
  const device = await newDevice();
  await device.requestEmailCode(email);
  await device.verifyEmailCode(email, codeFor(email));
  expect(await device.user()).toBe(email);
});

test('a password is tried again when it never reached the server, and not when it is wrong', async () => {
  const { email, password } = await newAccount();
  const lost = [true, false, false];
  const proxy = await startProxy(server.url, () => (lost.shift() ? 'is lost' : 'passes'));
  // The auth client writes the lost request to the console.
  const console = jest.spyOn(global.console, 'error').mockImplementation();
  const device = await newDevice(proxy.url);
  await device.passwordSignIn(email, password);
  expect([await device.user(), lost]).toEqual([email, [false]]);

  const guessing = await newDevice(proxy.url);
  await expect(guessing.passwordSignIn(email, 'wrong')).rejects.toMatchObject({
    code: 'invalid_credentials',
  });
  expect(lost).toEqual([]);
  proxy.close();
  console.mockRestore();
});

describe('a forgotten password', () => {
  test('is replaced with a mailed code, which outlives a password that was refused', async () => {
    const { email } = await newAccount();
    const device = await newDevice();
    const recovery = device.createPasswordRecovery();
    await recovery.request(email);
    const code = codeFor(email);
    await expect(recovery.reset(email, code, 'short')).rejects.toMatchObject({ code: 'weak_password' });
    device.time += 9 * MINUTE;
    await recovery.reset(email, code, 'battery staple');
    expect(await device.user()).toBeUndefined();
    await device.passwordSignIn(email, 'battery staple');
    await expect(recovery.request(email)).rejects.toThrow('ACCOUNT_CHANGED');
  });

  test('needs a new code after ten minutes, and none of it happens once the person has left', async () => {
    const { email, password } = await newAccount();
    const device = await newDevice();
    const recovery = device.createPasswordRecovery();
    await recovery.request(email);
    const code = codeFor(email);
    const leaving = recovery.reset(email, code, 'battery staple');
    recovery.clear();
    await expect(leaving).rejects.toThrow('AUTH_CANCELLED');

    await expect(recovery.reset(email, code, 'short')).rejects.toMatchObject({ code: 'weak_password' });
    device.time += 11 * MINUTE;
    await expect(recovery.reset(email, code, 'battery staple')).rejects.toMatchObject({
      code: 'otp_expired',
    });
    await device.passwordSignIn(email, password);
  });
});

describe('signing in with Google', () => {
  /** Types an address into the page that stands in for Google's. */
  const choose = (email: string) => async (address: string) => {
    const body = new URLSearchParams({ email });
    const reply = await fetch(address, { method: 'POST', body, redirect: 'manual' });
    return reply.headers.get('location') ?? undefined;
  };

  test('brings the person back with a session, and the record of why they left', async () => {
    const device = await newDevice();
    const email = newEmail();
    device.visit = choose(email);
    await device.socialSignIn('google', 'signup');
    expect(await device.user()).toBe(email);
    expect(await device.handoff()).toMatchObject({ provider: 'google', intent: 'signup' });
  });

  test('brings them back by a link as well, however late, and after a restart', async () => {
    const device = await newDevice();
    const email = newEmail();
    let link = '';
    device.visit = async (address) => {
      link = (await choose(email)(address)) ?? '';
      return undefined;
    };
    await device.socialSignIn('google', 'signup');
    expect([await device.user(), device.isSocialReturn(link)]).toEqual([undefined, true]);
    device.time += 20 * MINUTE;
    await device.finishSocialSignIn(link);
    expect(await device.user()).toBe(email);
    expect(await device.handoff()).toMatchObject({ intent: 'signup' });

    // The sign-in wasn't begun on this device, so the link does nothing here.
    const other = await newDevice();
    await other.finishSocialSignIn(link);
    expect(await other.user()).toBeUndefined();
  });

  test.each<[string, string, string]>([
    ['comes back somewhere else', 'brenta://auth/elsewhere?code=1', 'AUTH_CALLBACK_FAILED'],
    ['comes back without a code', `${redirectAddress}?error=denied`, 'AUTH_CALLBACK_FAILED'],
  ])('leaves no trace when the person %s', async (_what, returned, code) => {
    const device = await newDevice();
    device.visit = async () => {
      expect(await device.handoff()).toMatchObject({ intent: 'login' });
      return returned;
    };
    const ended = await device.socialSignIn('google', 'login').catch((error) => error.message);
    expect([ended, await device.handoff(), await device.user()]).toEqual([code, undefined, undefined]);
  });
});

test('whom the sign-in page has led to the wrong place is told so, once', () => {
  let shown = 'https://example.com/?error=invalid_request&error_code=bad_oauth_state&tab=chat#error=x';
  const page = (address: string) => ({
    address,
    replace: (next: string) => {
      shown = next;
    },
  });
  const take = createLostReturn(page(shown));
  expect([take(), take(), shown]).toEqual([expect.stringMatching(/^Вход через Google/), '', '/?tab=chat']);
  expect([createLostReturn(page('https://example.com/chat'))(), createLostReturn(undefined)()]).toEqual([
    '',
    '',
  ]);
});

describe("the bot's link", () => {
  /** Has the bot make a link, for somebody with a Telegram of this name. */
  async function linkFor(name: string): Promise<string> {
    const page = await fetch(`${server.url}/__brenta/telegram`, {
      method: 'POST',
      body: new URLSearchParams({ name }),
    });
    const [, query = ''] = /href="\/\?([^"]+)"/.exec(await page.text()) ?? [];
    return `${server.url}/telegram-login.html?${query.replaceAll('&amp;', '&')}&tab=chat#top`;
  }

  /** Signs in by the bot, which makes an account where there was none. */
  async function newTelegramAccount(name: string) {
    const ask = async (operation: string, body: object) => {
      const address = `${server.url}/functions/v1/telegram`;
      return (await fetch(address, { method: 'POST', body: JSON.stringify({ operation, ...body }) })).json();
    };
    const challenge = await ask('begin', { purpose: 'login' });
    const answer = `${server.url}/__brenta/telegram${new URL(challenge.url).search}`;
    await fetch(answer, { method: 'POST', body: new URLSearchParams({ name }) });
    return (await ask('finish', challenge)).email as string;
  }

  function open(address: string, agrees = true) {
    const shown = { address, question: '' };
    const replace = (next: string) => {
      shown.address = next;
    };
    const ask = (question: string) => {
      shown.question = question;
      return agrees;
    };
    return { shown, ...createTelegramLaunch({ address, replace, ask }, fetch) };
  }

  test('signs in whom it is about, once, and leaves the address clean', async () => {
    const email = await newTelegramAccount('vera');
    const { client, user } = await newDevice();
    const { shown, finishTelegramLaunch } = open(await linkFor('vera'));
    expect(shown.address).toBe('/?tab=chat#top');
    const finishing = finishTelegramLaunch(client, server.url, 'key');
    expect(finishTelegramLaunch(client, server.url, 'key')).toBe(finishing);
    await finishing;
    expect(await user()).toBe(email);
  });

  test('signs in nobody who says that it is not theirs', async () => {
    await newTelegramAccount('stranger');
    const { client, user } = await newDevice();
    const { shown, finishTelegramLaunch } = open(await linkFor('stranger'), false);
    await finishTelegramLaunch(client, server.url, 'key');
    expect(shown.question).toMatch(/^Войти в Kerno как stranger\?/);
    expect(await user()).toBeUndefined();
  });

  test('never takes the place of somebody else who is signed in', async () => {
    await newTelegramAccount('olga');
    const { device, email } = await newAccount();
    const { finishTelegramLaunch } = open(await linkFor('olga'));
    await expect(finishTelegramLaunch(device.client, server.url, 'key')).rejects.toThrow('ACCOUNT_CHANGED');
    expect(await device.user()).toBe(email);

    const userId = (await device.client.auth.getSession()).data.session?.user.id;
    const answer = (reply: object) => resolveTelegramLaunch({ id: '1' }, device.client, async () => reply);
    await answer({ sameAccount: true, userId });
    await expect(answer({ sameAccount: true, userId: 'another' })).rejects.toThrow('ACCOUNT_CHANGED');
  });

  test('that nobody has linked fails with a notice, which is shown once', async () => {
    const { client } = await newDevice();
    const launch = open(await linkFor('nobody'));
    await launch.finishTelegramLaunch(client, server.url, 'key').catch(launch.recordTelegramLaunchError);
    expect(launch.takeTelegramLaunchNotice()).toMatch(/^Этот Telegram ещё не подключён/);
    expect(launch.takeTelegramLaunchNotice()).toBe('');
  });

  test.each([
    ['is signed twice', '/?telegram_login=1&id=1&hash=a&hash=b', {}, '/'],
    ['is another link', '/chat?hash=a', undefined, '/chat?hash=a'],
  ])('is not followed when it %s', (_what, path, fields, expected) => {
    let shown = path;
    const replace = (next: string) => {
      shown = next;
    };
    expect(captureTelegramLaunch({ address: server.url + path, replace })).toEqual(fields);
    expect(shown).toBe(expected);
  });
});
