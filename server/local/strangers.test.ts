import { once } from 'node:events';
import { request } from 'node:http';
import WebSocket from 'ws';
import { mailedCode } from '@/server/testing/mailedCode';
import { openClient, PASSWORD, startTestServer, type TestServer } from '@/server/testing/testServer';

let server: TestServer;
let ahead = 0;
beforeAll(async () => {
  server = await startTestServer({ functions: { trials: true }, now: () => Date.now() + ahead });
});
afterAll(() => server.close());

/** Sends a request with any `Host` header. `fetch` would set the right one. */
const statusOf = (
  method: string,
  path: string,
  headers: Record<string, string>,
  body = 'email=a@example.com&name=a',
) =>
  new Promise((resolve, reject) => {
    const form = { 'Content-Type': 'application/x-www-form-urlencoded', ...headers };
    request(server.url + path, { method, headers: form }, (response) => resolve(response.resume().statusCode))
      .on('error', reject)
      .end(method === 'GET' ? undefined : body);
  });

const google = (challenge: string) =>
  `/auth/v1/authorize?provider=google&redirect_to=brenta://auth/callback&code_challenge_method=s256&code_challenge=${challenge}`;

test.each([
  ['GET', google('a'.repeat(43)), 200],
  ['POST', google('a'.repeat(43)), 303],
  ['GET', '/__brenta/telegram', 200],
  ['POST', '/__brenta/telegram', 200],
  ['GET', '/__brenta/trials', 200],
  ['GET', '/__brenta/trials/record', 200],
  ['POST', '/__brenta/trials/obstacle', 303],
])('%s %s answers only the person at this computer', async (method, path, status) => {
  const strangers: Record<string, string>[] = [
    { Host: 'localhost.example.com', 'Sec-Fetch-Site': 'same-origin' },
    { 'X-Forwarded-For': '203.0.113.1' },
    { Forwarded: 'for=203.0.113.1' },
  ];
  if (method === 'POST')
    strangers.push({ 'Sec-Fetch-Site': 'cross-site' }, { Origin: 'https://example.com' });
  for (const headers of strangers)
    expect([headers, await statusOf(method, path, headers)]).toEqual([headers, 403]);
  expect(await statusOf(method, path, { Origin: server.url })).toBe(status);
});

test('a broken form or challenge is no fault of the server', async () => {
  expect(await statusOf('POST', google('%00'), {})).toBe(400);
  expect(await statusOf('POST', '/__brenta/telegram', { 'Content-Type': 'multipart/form-data' })).toBe(400);
});

test('a frame that could not be written back is not taken', async () => {
  const [anna, boris] = await server.newPair();
  const { pair } = await boris.call('bootstrap');
  const { data } = await boris.client.auth.getSession();
  const wish = {
    event: 'UPDATE',
    schema: 'public',
    table: 'pair_revisions',
    filter: `pair_id=eq.${pair.id}`,
  };
  const payload = JSON.stringify({
    access_token: data.session?.access_token,
    config: { postgres_changes: [wish] },
  });
  const socket = new WebSocket(`${server.url.replace('http', 'ws')}/realtime/v1/websocket`);
  await once(socket, 'open');
  for (const joinRef of ['['.repeat(25_000) + ']'.repeat(25_000), '{}', '"sound"']) {
    socket.send(`[${joinRef},"1","realtime:pair","phx_join",${payload}]`);
  }
  const [reply] = await Promise.race([once(socket, 'message'), once(socket, 'close')]);
  expect(JSON.parse(String(reply))[0]).toBe('sound');
  const plan = await boris.call('account_action_preview');
  await boris.call('account_action', { ...plan, action: 'leave', word: 'покинуть', requestId: 'leave' });
  expect((await anna.call('bootstrap')).pair.connected).toBe(false);
  socket.terminate();
});

test('a code brings in its owner, and whoever had signed up with the address stays out', async () => {
  const email = `${crypto.randomUUID()}@example.com`;
  const { auth } = openClient(server.url);
  await openClient(server.url).auth.signUp({ email, password: 'of a stranger' });
  ahead += 61_000;
  await auth.signUp({ email, password: PASSWORD });
  const token = mailedCode(server.log, email) ?? '';
  await auth.verifyOtp({ type: 'signup', email, token });
  const opens = async (password: string) =>
    !(await openClient(server.url).auth.signInWithPassword({ email, password })).error;
  expect([await opens('of a stranger'), await opens(PASSWORD)]).toEqual([false, false]);
  await auth.updateUser({ password: PASSWORD });
  expect(await opens(PASSWORD)).toBe(true);
});

test('a token ends with its session', async () => {
  const anna = await server.newPhone('Анна');
  const { session } = (await anna.client.auth.getSession()).data;
  const other = openClient(server.url).auth;
  const { data } = await other.signInWithPassword({ email: session?.user.email ?? '', password: PASSWORD });
  const read = (token?: string) =>
    statusOf('POST', '/functions/v1/brenta', { Authorization: `Bearer ${token}` }, '{"operation":"state"}');
  await other.updateUser({ password: 'battery staple' });
  expect([await read(session?.access_token), await read(data.session?.access_token)]).toEqual([401, 200]);
  await other.signOut({ scope: 'local' });
  expect(await read(data.session?.access_token)).toBe(401);
});
