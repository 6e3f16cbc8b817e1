/*
 * Runs devices with an expired session against a local server whose answer to a refresh each test
 * sets for itself. A call needs a valid session, so it makes the auth client refresh first, and
 * that request goes through the code that holds back failures. The server answers other requests
 * with the token they carried, which shows the session that a call was sent with. Devices that are
 * given the same storage behave like windows of one browser.
 */
import { cloudDevice, session } from '@/cloud/testing/cloudDevice';
import { type Answer, type Asked, startCloudServer } from '@/cloud/testing/cloudServer';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import { createCloudCall } from './cloudCall';

let refresh: (asked: Asked) => Answer | Promise<Answer>;
let server: Awaited<ReturnType<typeof startCloudServer>>;

/**
 * Signing in with a password uses this path too, so such a request gets the same answer and is
 * counted as well.
 */
const isRefresh = ({ path }: Asked) => path.startsWith('/auth/v1/token');
const refreshes = () => server.asked.filter(isRefresh).length;
/**
 * An end in 1970 forces a refresh before the first call, and rules out the fallback to a stored
 * session that is still valid.
 */
const expired = { ...session('anna', 'old'), expires_at: 1 };
const fresh = { body: session('anna', 'fresh') };
const gone = { status: 400, body: { error_code: 'refresh_token_already_used', msg: 'Used' } };

beforeAll(async () => {
  jest.spyOn(console, 'error').mockImplementation(() => {});
  server = await startCloudServer((asked) =>
    isRefresh(asked) ? refresh(asked) : { body: { token: asked.token } },
  );
});
beforeEach(() => {
  // Empties the array in place, because the server goes on adding to this same one.
  server.asked.length = 0;
});
afterAll(() => server.close());

/** Answers with the token that was sent. */
function callOf(getCloudClient: Parameters<typeof createCloudCall>[0]) {
  const call = createCloudCall(getCloudClient);
  return async (userId?: string) => {
    const reply: unknown = await call('bootstrap', undefined, userId);
    return (reply as { token: string }).token;
  };
}

async function openWindow(storage = memoryStorage()) {
  const device = await cloudDevice(server.url, expired, storage);
  return { ...device, call: callOf(device.getCloudClient) };
}

test.each<[string, Answer]>([
  ['the network loses', undefined],
  ['a gateway answers', { status: 502, body: '<html>' }],
  ["a hotel's network answers", { body: '<html>', headers: { 'content-type': 'text/html' } }],
  ['is not paid for', { status: 402, body: { message: 'Restricted: exceed_egress_quota' } }],
  ['a gateway refuses', { status: 401, body: { code: 401, message: 'Invalid API key' } }],
  ['finds nobody', { status: 404, body: '' }],
  ['brings no session', { body: {} }],
  ['comes with too many others', { status: 409, body: { code: 'conflict', message: 'Too many' } }],
])('a refresh that %s fails at once, and the next call has it sent again', async (_what, trouble) => {
  refresh = () => trouble;
  const { call } = await openWindow();
  const begun = Date.now();
  // Each call wakes the refresh that the one before it left waiting, and has it sent once more.
  // Three failures and the success below make four requests.
  for (let i = 0; i < 3; i += 1) {
    await expect(call('anna')).rejects.toThrow('NETWORK_UNAVAILABLE');
  }
  refresh = () => fresh;
  expect(await call('anna')).toBe('fresh');
  expect(refreshes()).toBe(4);
  // The limit holds for all four calls together, so a caller must not be kept waiting until the
  // connection is back.
  expect(Date.now() - begun).toBeLessThan(5000);
});

test('a session that is soon to end is good until then', async () => {
  refresh = () => undefined;
  // The auth client already renews a session that has only a minute left. That refresh gets lost
  // here, and the call falls back to the stored session because its end is still ahead. The field
  // counts in seconds, hence the division.
  const soon = { ...session('anna', 'soon'), expires_at: Math.floor(Date.now() / 1000) + 60 };
  const { getCloudClient } = await cloudDevice(server.url, soon);
  expect(await callOf(getCloudClient)()).toBe('soon');
});

test('two windows that refresh at once both go on', async () => {
  let asked = 0;
  let bothAsk = () => {};
  const both = new Promise<void>((resolve) => {
    bothAsk = resolve;
  });
  refresh = async () => {
    asked += 1;
    const name = `fresh-${asked}`;
    if (asked === 2) bothAsk();
    // No answer leaves before both requests are here. If one window waited for the other to
    // finish, the second request wouldn't come and the test would run into its time limit.
    await both;
    return { body: session('anna', name) };
  };
  const storage = memoryStorage();
  const windows = [await openWindow(storage), await openWindow(storage)];
  const tokens = await Promise.all(windows.map(({ call }) => call('anna')));
  // Which window gets which of the two names depends on the order of arrival, so only their common
  // part is compared.
  expect(tokens).toEqual([expect.stringContaining('fresh'), expect.stringContaining('fresh')]);
});

test('what another window has refreshed is not refreshed with the old token', async () => {
  refresh = () => undefined;
  const storage = memoryStorage();
  const hidden = await openWindow(storage);
  // This leaves a refresh with the old token waiting in the hidden window until the next call.
  await expect(hidden.call()).rejects.toThrow('NETWORK_UNAVAILABLE');
  await cloudDevice(server.url, session('anna', 'newer'), storage);
  refresh = () => gone;
  expect(await hidden.call()).toBe('newer');
  // The woken refresh reads the storage before it sends anything. It finds another refresh token
  // there and hands that session to the auth client, so the server has seen only the first, lost
  // request.
  expect(refreshes()).toBe(1);
});

test('who signs out during an outage can sign in again', async () => {
  refresh = () => undefined;
  const { call, forgetCloudSession, getCloudClient } = await openWindow();
  await expect(call()).rejects.toThrow('NETWORK_UNAVAILABLE');
  await forgetCloudSession();
  // The error has changed from a network failure to an ended session: nothing is left to refresh,
  // though the server still doesn't answer.
  await expect(call()).rejects.toThrow('AUTH_SESSION_EXPIRED');
  refresh = () => ({ body: session('boris', 'his') });
  await getCloudClient()?.auth.signInWithPassword({ email: 'boris@example.com', password: '12345678' });
  expect(await call('boris')).toBe('his');
});

test('a refresh that outlasts its session does not end a sign-in that has begun since', async () => {
  refresh = () => undefined;
  const storage = memoryStorage();
  const { call, forgetCloudSession, getCloudClient } = await openWindow(storage);
  await expect(call()).rejects.toThrow('NETWORK_UNAVAILABLE');
  await forgetCloudSession();
  // Gives the abandoned refresh time to fail, so that whatever the auth client removes then is
  // gone before the new sign-in stores its secret.
  await new Promise((resolve) => setTimeout(resolve, 50));
  // The person signs in on Google's page now. The code from there can be used only with the secret that is stored here.
  await getCloudClient()?.auth.signInWithOAuth({
    provider: 'google',
    options: { skipBrowserRedirect: true },
  });
  const kept = await storage.keys();
  // Without this check, the comparison at the end would also pass if no secret had been stored at
  // all.
  expect(kept.join()).toContain('code-verifier');
  await expect(call()).rejects.toThrow('AUTH_SESSION_EXPIRED');
  expect(await storage.keys()).toEqual(kept);
});
