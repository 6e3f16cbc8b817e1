import type { SupabaseClient } from '@supabase/supabase-js';
import { mailedCode } from '@/server/testing/mailedCode';
import { openClient, startTestServer, type TestServer } from '@/server/testing/testServer';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const password = 'correct horse';

let server: TestServer;
let phone: SupabaseClient;
let ahead = 0;

beforeAll(async () => {
  const realNow = Date.now;
  jest.spyOn(Date, 'now').mockImplementation(() => realNow() + ahead);
  server = await startTestServer();
});
afterAll(() => server.close());

beforeEach(() => {
  phone = openClient(server.url);
});

/** The last code that was mailed there. */
const codeFor = (email: string) => mailedCode(server.log, email) ?? 'none';

/** What a locked phone may show of the last mail. */
const previewFor = (email: string) =>
  server.log.findLast((text) => text.includes(`Mail to ${email}`))?.slice(0, 400);

const codeOf = async (answer: Promise<{ error: { code?: string } | null }>) => (await answer).error?.code;

async function signUp(email: string, client = phone) {
  await client.auth.signUp({ email, password });
  const { data } = await client.auth.verifyOtp({ type: 'signup', email, token: codeFor(email) });
  await client.auth.updateUser({ password });
  return data.session;
}

test('a sign-up counts once its code has come back', async () => {
  const email = 'anna@example.com';
  const { data } = await phone.auth.signUp({ email: ' Anna@Example.com ', password });
  expect(data).toMatchObject({ session: null, user: { email, identities: [{ provider: 'email' }] } });
  expect(await codeOf(phone.auth.signInWithPassword({ email, password }))).toBe('email_not_confirmed');
  expect(await codeOf(phone.auth.resend({ type: 'signup', email }))).toBe('over_email_send_rate_limit');

  ahead += MINUTE;
  expect(await codeOf(phone.auth.resend({ type: 'signup', email }))).toBeUndefined();
  const token = codeFor(email);
  const confirmed = await phone.auth.verifyOtp({ type: 'signup', email, token });
  expect(confirmed.data.user).toMatchObject({ id: data.user?.id, email });
  expect(await codeOf(phone.auth.verifyOtp({ type: 'signup', email, token }))).toBe('otp_expired');
  expect(await codeOf(phone.auth.updateUser({ password }))).toBeUndefined();

  const again = await openClient(server.url).auth.signUp({ email, password });
  expect(again.data).toMatchObject({ session: null, user: { identities: [] } });
  expect(await codeOf(phone.auth.signInWithPassword({ email, password }))).toBeUndefined();
  expect(await codeOf(phone.auth.signInWithPassword({ email, password: 'wrong' }))).toBe(
    'invalid_credentials',
  );
});

test.each([
  ['weak_password', 'someone@example.com', '1234567'],
  ['weak_password', 'someone@example.com', '        '],
  ['validation_failed', 'someone@example.com', 'я'.repeat(37)],
  ['validation_failed', 'someone@example', password],
  ['validation_failed', 'some\u0000one@example.com', password],
])('%s for "%s" with "%s"', async (code, email, chosen) => {
  expect(await codeOf(phone.auth.signUp({ email, password: chosen }))).toBe(code);
});

test('codes and passwords cannot be guessed', async () => {
  const email = 'guessed@example.com';
  await phone.auth.signUp({ email, password });
  const right = codeFor(email);
  const verify = (token: string) => codeOf(phone.auth.verifyOtp({ type: 'signup', email, token }));
  const wrong = right === '00000000' ? '00000001' : '00000000';
  const burst = await Promise.all(Array.from({ length: 5 }, () => verify(wrong)));
  expect([...burst, await verify(right)]).toEqual(Array(6).fill('otp_expired'));

  const tries: unknown[] = [];
  for (let i = 0; i < 11; i++) {
    tries.push(await codeOf(phone.auth.signInWithPassword({ email: 'nobody@example.com', password })));
  }
  expect(tries.slice(-2)).toEqual(['invalid_credentials', 'over_request_rate_limit']);
  expect(await codeOf(phone.auth.signInWithPassword({ email, password }))).toBe('email_not_confirmed');
});

test('a forgotten password: the new one counts, and whoever is signed in elsewhere is no longer', async () => {
  const email = 'forgetful@example.com';
  await signUp(email);
  const recovery = openClient(server.url);
  expect(await codeOf(recovery.auth.resetPasswordForEmail('unknown@example.com'))).toBeUndefined();
  expect(codeFor('unknown@example.com')).toBe('none');

  await recovery.auth.resetPasswordForEmail(email);
  expect(previewFor(email)).not.toContain(codeFor(email));
  await recovery.auth.verifyOtp({ type: 'recovery', email, token: codeFor(email) });
  expect(await codeOf(recovery.auth.updateUser({ password }))).toBe('same_password');
  expect((await recovery.auth.updateUser({ password: 'battery staple' })).data.user?.email).toBe(email);

  expect(await codeOf(phone.auth.refreshSession())).toBe('refresh_token_not_found');
  expect(await codeOf(phone.auth.signInWithPassword({ email, password }))).toBe('invalid_credentials');
  expect(await codeOf(phone.auth.signInWithPassword({ email, password: 'battery staple' }))).toBeUndefined();
});

test('a mailed code signs in, and leaves no way in for who had signed up with a foreign address', async () => {
  const email = 'boris@example.com';
  await openClient(server.url).auth.signUp({ email, password });
  const older = codeFor(email);
  await phone.auth.signInWithOtp({ email });
  expect(previewFor(email)).not.toContain(codeFor(email));
  const { data } = await phone.auth.verifyOtp({ type: 'email', email, token: codeFor(email) });
  expect(data.user?.email).toBe(email);
  expect(await codeOf(phone.auth.signInWithPassword({ email, password }))).toBe('invalid_credentials');
  expect(await codeOf(phone.auth.verifyOtp({ type: 'signup', email, token: older }))).toBe('otp_expired');
});

test('a session survives a lost answer, and ends with the sign-out', async () => {
  const first = await signUp('clara@example.com');
  const refresh = (token = '', client = openClient(server.url)) =>
    client.auth.refreshSession({ refresh_token: token });
  const lost = await refresh(first?.refresh_token);
  expect(lost.data.user?.id).toBe(first?.user.id);
  const second = await refresh(first?.refresh_token);
  const third = await refresh(second.data.session?.refresh_token, phone);
  expect(third.error).toBeNull();
  expect(await codeOf(refresh(first?.refresh_token))).toBe('refresh_token_not_found');
  expect(await codeOf(refresh(`${third.data.session?.refresh_token}x`))).toBe('refresh_token_not_found');
  // An access token can't be used to refresh a session.
  expect(await codeOf(refresh(third.data.session?.access_token))).toBe('refresh_token_not_found');

  ahead += HOUR;
  const headers = { Authorization: `Bearer ${third.data.session?.access_token}` };
  const late = await fetch(`${server.url}/functions/v1/brenta`, { method: 'POST', headers, body: '{}' });
  expect(late.status).toBe(401);
  // The client gets itself a new token.
  const { data } = await phone.functions.invoke('brenta', { body: { operation: 'bootstrap' } });
  expect(data.profile.id).toBe(first?.user.id);

  const last = await phone.auth.getSession();
  expect((await phone.auth.signOut({ scope: 'local' })).error).toBeNull();
  expect(await codeOf(refresh(last.data.session?.refresh_token))).toBe('refresh_token_not_found');
});

describe('Google', () => {
  const begin = async (redirectTo: string) => {
    const options = { redirectTo, skipBrowserRedirect: true, queryParams: { prompt: 'select_account' } };
    return (await phone.auth.signInWithOAuth({ provider: 'google', options })).data.url ?? '';
  };
  const choose = (page: string, email: string) =>
    fetch(page, { method: 'POST', body: new URLSearchParams({ email }), redirect: 'manual' });

  test('the page leads back with a code for the phone that has asked', async () => {
    const page = await begin('brenta://auth/callback');
    expect(await (await fetch(page)).text()).toContain('<h1>Вход через Google</h1>');
    expect(await (await choose(page, '"><script>')).text()).toContain('value="&quot;&gt;&lt;script&gt;"');

    const back = new URL((await choose(page, 'Dana@example.com')).headers.get('Location') ?? '');
    expect(back.href).toMatch(/^brenta:\/\/auth\/callback\?code=[\da-f-]{36}$/);
    const code = back.searchParams.get('code') ?? '';
    const thief = openClient(server.url);
    await thief.auth.signInWithOAuth({ provider: 'google', options: { skipBrowserRedirect: true } });
    expect(await codeOf(thief.auth.exchangeCodeForSession(code))).toBe('flow_state_not_found');
    const { data } = await phone.auth.exchangeCodeForSession(code);
    expect(data.user).toMatchObject({ email: 'dana@example.com', identities: [{ provider: 'google' }] });
  });

  test('it leads nowhere else', async () => {
    expect((await fetch(await begin(`${server.url}/auth/callback`))).status).toBe(200);
    // `readable` is an address of the back end. Other sites may read its answers, and so could get the code.
    const readable = `${server.url}/auth/v1/callback`;
    const strangers = ['https://example.com', 'brenta://other/callback', 'javascript:alert(1)', '', readable];
    for (const stranger of strangers) expect((await fetch(await begin(stranger))).status).toBe(400);

    const headers = { 'Sec-Fetch-Site': 'cross-site' };
    const page = await begin('brenta://auth/callback');
    expect((await fetch(page, { method: 'POST', headers })).status).toBe(403);
  });
});
