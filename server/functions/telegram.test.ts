/*
 * Drives the Telegram operations of one running test server over HTTP and checks what each
 * answers. `ask` plays the phone, `visitBot` plays the person who talks to the bot, and `signIn`
 * and `link` join the two in the order that a challenge needs: begin, visit the bot, finish. Both
 * helpers check refusals and repeats on the way. The server starts once and isn't reset between
 * tests, so a name linked in one test should not be taken for a new one in another.
 */
import type { SupabaseClient } from '@supabase/supabase-js';
import { mailedCode } from '@/server/testing/mailedCode';
import { openClient, startTestServer, type TestServer } from '@/server/testing/testServer';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

type Texts = Partial<Record<'id' | 'url' | 'code' | 'email' | 'tokenHash', string>>;
type Reply = Texts & { pending?: boolean; created?: boolean; linked?: boolean };

/** As the application asks: by itself, with the session that the client has. */
async function ask(client: SupabaseClient, operation: string, body: object = {}): Promise<Reply> {
  // The session is read for each request, so one client asks without a token before `verifyOtp`
  // and with one after it.
  const { data } = await client.auth.getSession();
  const token = data.session?.access_token;
  const response = await fetch(`${server.url}/functions/v1/telegram`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) },
    body: JSON.stringify({ operation, ...body }),
  });
  // The status isn't looked at: a refusal comes back as its body, which tests compare with `{ code
  // }`.
  return response.json();
}

/** Sends the code of a challenge to the bot, in whose place a page answers. */
async function visitBot(name: string, { url }: Reply = {}): Promise<string> {
  // Only the query of the challenge's link is used, `?start=a_…`. Without a challenge the bot is
  // visited without a code.
  const page = `${server.url}/__brenta/telegram${url ? new URL(url).search : ''}`;
  return (await fetch(page, { method: 'POST', body: new URLSearchParams({ name }) })).text();
}

async function signIn(name: string) {
  const client = openClient(server.url);
  const challenge = await ask(client, 'begin', { purpose: 'login' });
  // The start code is 16 random bytes in hex, hence 32 digits.
  expect(challenge.url).toMatch(/^https:\/\/t\.me\/\w+\?start=a_[\da-f]{32}$/);
  expect(await ask(client, 'finish', challenge)).toEqual({ pending: true });
  await visitBot(name, challenge);
  // The first answer gets lost.
  await ask(client, 'finish', challenge);
  // A finished challenge stays for another minute, so asking again works. `created` is still true
  // then, because the server compares the time of the account with that of the confirmation and
  // not with an earlier answer.
  const { tokenHash = '', email, created } = await ask(client, 'finish', challenge);
  const verified = await client.auth.verifyOtp({ type: 'magiclink', token_hash: tokenHash });
  expect(verified.data.user?.email).toBe(email);
  // A token hash is good for one session: a second client that brings the same one gets an error.
  const again = await openClient(server.url).auth.verifyOtp({ type: 'magiclink', token_hash: tokenHash });
  expect(again.error).not.toBeNull();
  return { client, created, id: verified.data.user?.id };
}

test('whoever has answered the bot is signed in, the second time as the same person', async () => {
  const first = await signIn('anna');
  const second = await signIn('anna');
  expect([first.created, second.created, second.id]).toEqual([true, false, first.id]);
  expect(await ask(first.client, 'status')).toMatchObject({ linked: true, sync: false });
  // This account came from a Telegram sign-in, so without the link nobody could get into it again.
  expect(await ask(first.client, 'disconnect', { removeAccount: true })).toEqual({
    code: 'TELEGRAM_ONLY_LOGIN',
  });
});

/**
 * Two attempts that must fail come before the real one. Neither uses up the challenge, since
 * `finish` throws before it shortens the lifetime. The last answer is returned unchecked, so that
 * a test may expect a refusal.
 */
async function link(client: SupabaseClient, name: string) {
  const challenge = await ask(client, 'begin', { purpose: 'link' });
  await visitBot(name, challenge);
  const { id = '' } = challenge;
  // A wrong secret finds no row, so it gets the same answer as an expired challenge.
  expect(await ask(client, 'finish', { id, secret: 'guessed' })).toEqual({ code: 'TELEGRAM_EXPIRED' });
  // The challenge holds the id of the user who began it, and a client without a session has none
  // to match.
  expect(await ask(openClient(server.url), 'finish', challenge)).toEqual({ code: 'ACCOUNT_CHANGED' });
  return ask(client, 'finish', challenge);
}

test('a Telegram belongs to one account and an account has one, which it can let go of', async () => {
  const olga = await signIn('olga');
  const { client } = await server.newPhone('Борис');
  expect(await link(client, 'olga')).toEqual({ code: 'TELEGRAM_ALREADY_LINKED' });
  expect(await link(client, 'boris')).toEqual({});
  // Linking the same two again inserts nothing, but the lookup finds the same user, which counts
  // as success.
  expect(await link(client, 'boris')).toEqual({});
  expect(await ask(client, 'status')).toMatchObject({ linked: true });
  // By somebody who has the unlocked phone for a minute.
  for (const phone of [client, olga.client]) {
    // Nobody has this Telegram yet. The refusal comes from the account, which has another link
    // already.
    expect(await link(phone, 'stranger')).toEqual({ code: 'TELEGRAM_OTHER_LINKED' });
  }
  expect(await ask(client, 'disconnect', { removeAccount: true })).toEqual({});
  expect(await ask(client, 'status')).toMatchObject({ linked: false });
  expect(await link(client, 'other')).toEqual({});

  const dropped = await ask(client, 'begin', { purpose: 'link' });
  expect(await ask(client, 'cancel', dropped)).toEqual({});
  // Cancelling deletes the row, so the code that arrives afterwards finds no challenge.
  expect(await visitBot('boris', dropped)).toContain('никто не ждёт');
});

test('a new password by a mailed code leaves nobody inside who had linked a Telegram of their own', async () => {
  const { client, id } = await server.newPhone('Вера');
  const { email = '' } = (await client.auth.getUser()).data.user ?? {};
  expect(await link(client, 'stranger')).toEqual({});
  expect((await signIn('stranger')).id).toBe(id);
  // This sign-in is confirmed and finished before the password changes, but its token is kept
  // unused until after.
  const begun = await ask(openClient(server.url), 'begin', { purpose: 'login' });
  await visitBot('stranger', begun);
  const { tokenHash = '' } = await ask(openClient(server.url), 'finish', begun);

  const recovery = openClient(server.url);
  await recovery.auth.resetPasswordForEmail(email);
  const token = mailedCode(server.log, email) ?? '';
  await recovery.auth.verifyOtp({ type: 'recovery', email, token });
  expect((await recovery.auth.updateUser({ password: 'battery staple' })).error).toBeNull();

  expect(await ask(recovery, 'status')).toMatchObject({ linked: false });
  const late = await openClient(server.url).auth.verifyOtp({ type: 'magiclink', token_hash: tokenHash });
  expect(late.error).not.toBeNull();
  // With the link gone, the same Telegram counts as new and gets an account of its own.
  expect((await signIn('stranger')).id).not.toBe(id);
});

test('the link of the bot opens the application once, and only as the bot has signed it', async () => {
  const { id } = await signIn('vera');
  type Fields = Record<string, string>;
  // Sends the data of one link twice, first changed and then as signed, and returns both answers.
  // Without a change, the second shows that a link works once.
  const launch = async (name: string, change = (data: Fields): object => data) => {
    const [, query] = /href="\/\?([^"]+)"/.exec(await visitBot(name)) ?? [];
    const { telegram_login: _, ...data } = Object.fromEntries(
      new URLSearchParams(query?.replaceAll('&amp;', '&')),
    );
    const client = openClient(server.url);
    return [await ask(client, 'launch', { data: change(data) }), await ask(client, 'launch', { data })];
  };
  const [first, second] = await launch('vera');
  expect(first).toEqual({ sameAccount: false, userId: id, tokenHash: expect.any(String) });
  expect(second).toEqual({ code: 'TELEGRAM_INVALID' });
  // The first puts another id under the old signature. The second yields the very text that was
  // signed, since the lines are sorted and `id` follows `first_name`. Only the ban on line breaks
  // refuses it.
  const forged = [
    (data: Fields) => ({ ...data, id: 'vera' }),
    // Signed alike: the line of one field within another.
    ({ first_name, id, hash, ...data }: Fields) => ({ ...data, first_name: `${first_name}\nid=${id}`, hash }),
  ];
  for (const change of forged) {
    expect((await launch('nobody', change))[0]).toEqual({ code: 'TELEGRAM_INVALID' });
  }
  // The signature is good here, but a link from the bot creates no account.
  expect((await launch('somebody'))[0]).toEqual({ code: 'TELEGRAM_NOT_LINKED' });
});
