import { cloudDevice, session } from '@/cloud/testing/cloudDevice';
import { type Answer, type Asked, startCloudServer } from '@/cloud/testing/cloudServer';
import { installCatalogueUpdate } from '@/domain/catalogue/catalogueUpdate';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import { createCloudCall } from './cloudCall';
import { watchSessionFailure } from './sessionValidity';

let answer: (asked: Asked) => Answer | Promise<Answer>;
let server: Awaited<ReturnType<typeof startCloudServer>>;
const failures: string[] = [];
const stopWatching = watchSessionFailure((userId) => failures.push(userId));

beforeAll(async () => {
  server = await startCloudServer((asked) => answer(asked));
});
beforeEach(() => {
  server.asked.length = 0;
  failures.length = 0;
});
afterAll(async () => {
  stopWatching();
  await server.close();
});

async function callAs(signedIn?: ReturnType<typeof session>, secrets = memoryStorage()) {
  const device = await cloudDevice(server.url, signedIn, secrets);
  return createCloudCall(device.getCloudClient);
}

const isRefresh = ({ path }: Asked) => path.startsWith('/auth/v1/token');
const refreshes = () => server.asked.filter(isRefresh).length;

test('an operation travels in its envelope, and its own fields come last', async () => {
  answer = () => ({ body: { uri: 'brenta-file:remote/a.jpg' } });
  const call = await callAs(session('anna'));
  const media = { base64: 'AAAA', mimeType: 'image/jpeg' };
  expect(await call('media', media, 'anna')).toEqual({ uri: 'brenta-file:remote/a.jpg' });

  installCatalogueUpdate({ version: 1, tag: 'spring', materials: [] });
  const known = { pairId: 'pair', chatScope: {}, chatHistoryIds: [], sectionTags: {} };
  await call('state', { ...known, gameSessionIds: ['game'] });

  const path = '/functions/v1/brenta';
  const envelope = { catalogueSupport: true, gameSessionIds: [] };
  expect(server.asked).toEqual([
    { path, token: 'token-of-anna', body: { operation: 'media', ...envelope, ...media } },
    {
      path,
      token: 'token-of-anna',
      body: {
        operation: 'state',
        ...envelope,
        catalogueTag: 'spring',
        ...known,
        gameSessionIds: ['game'],
      },
    },
  ]);
});

test.each<[string, Answer, string]>([
  ['says why', { status: 409, body: { code: 'PAIR_CHANGED' } }, 'PAIR_CHANGED'],
  ['failed', { status: 500, body: { code: 'SERVER_ERROR' } }, 'SERVER_ERROR'],
  ['was not let see this one', { status: 403, body: '<html>' }, 'REQUEST_FAILED'],
  ['is not paid for', { status: 402, body: { message: 'overdue_payment' } }, 'NETWORK_UNAVAILABLE'],
  ['is not there', { status: 404, body: '' }, 'NETWORK_UNAVAILABLE'],
  ['answers with a page', { status: 502, body: '<html>' }, 'NETWORK_UNAVAILABLE'],
  ['was never reached', { headers: { 'x-relay-error': 'true' } }, 'NETWORK_UNAVAILABLE'],
  ['breaks off', undefined, 'NETWORK_UNAVAILABLE'],
  ['breaks off in the middle', { body: '{"profile":' }, 'NETWORK_UNAVAILABLE'],
  [
    'is somebody else',
    { body: '<html>Sign in to the hotel', headers: { 'content-type': 'text/html' } },
    'NETWORK_UNAVAILABLE',
  ],
])('the server %s: %j fails with %s', async (_what, reply, code) => {
  answer = () => reply;
  const call = await callAs(session('anna'));
  await expect(call('bootstrap')).rejects.toThrow(new Error(code));
  expect(server.asked).toHaveLength(1);
});

describe('a token that the server refuses', () => {
  const renewed = session('anna', 'fresh');
  const refuseAllBut = (token: string, refreshed: Answer) => (asked: Asked) => {
    if (isRefresh(asked)) return refreshed;
    return asked.token === token ? { body: { token } } : { status: 401, body: { code: 'UNAUTHORIZED' } };
  };

  test('is refreshed once for a whole burst of calls, however late some are refused', async () => {
    const answerOthers = refuseAllBut('fresh', { body: renewed });
    answer = async (asked) => {
      const late = Number(asked.body.createdAt ?? 0);
      if (asked.token !== 'fresh') await new Promise((resolve) => setTimeout(resolve, late * 20));
      return answerOthers(asked);
    };
    const call = await callAs(session('anna'));
    const calls = Array.from({ length: 12 }, (_, createdAt) => call('ai_explain', { createdAt }, 'anna'));
    for (const reply of await Promise.all(calls)) expect(reply).toEqual({ token: 'fresh' });
    expect(refreshes()).toBe(1);
  });

  test.each<[string, Answer, string, string[]]>([
    ['a second refusal', { body: session('anna', 'useless') }, 'UNAUTHORIZED', []],
    ["somebody else's session", { body: session('boris', 'fresh') }, 'ACCOUNT_CHANGED', []],
    [
      'a dead session',
      { status: 400, body: { error_code: 'refresh_token_not_found', msg: 'Gone' } },
      'AUTH_SESSION_EXPIRED',
      ['anna'],
    ],
    [
      'a session that is newer than a restored backup',
      { status: 400, body: { error_code: 'validation_failed', msg: 'Not Issued By This Server' } },
      'AUTH_SESSION_EXPIRED',
      ['anna'],
    ],
    [
      'a session that was ended elsewhere',
      { status: 403, body: { error_code: 'session_not_found', msg: 'Gone' } },
      'AUTH_SESSION_EXPIRED',
      ['anna'],
    ],
    [
      'a service that has no time',
      { status: 429, body: { error_code: 'over_request_rate_limit', msg: 'Slow' } },
      'NETWORK_UNAVAILABLE',
      [],
    ],
  ])('%s ends the call', async (_what, refreshed, code, reported) => {
    answer = refuseAllBut('fresh', refreshed);
    const call = await callAs(session('anna'));
    await expect(call('bootstrap', undefined, 'anna')).rejects.toThrow(new Error(code));
    expect(refreshes()).toBe(1);
    expect(failures).toEqual(reported);
  });
});

test('nothing is sent without a session, for another account, or once the caller has given up', async () => {
  answer = () => ({});
  const signedOut = await callAs();
  await expect(signedOut('bootstrap', undefined, 'anna')).rejects.toThrow('AUTH_SESSION_EXPIRED');
  await expect(signedOut('bootstrap')).rejects.toThrow('AUTH_SESSION_EXPIRED');
  expect(failures).toEqual(['anna']);

  const call = await callAs(session('anna'));
  await expect(call('bootstrap', undefined, 'boris')).rejects.toThrow('ACCOUNT_CHANGED');
  await expect(call('bootstrap', undefined, 'anna', AbortSignal.abort())).rejects.toThrow(
    'NETWORK_UNAVAILABLE',
  );
  await expect(createCloudCall(() => undefined)('bootstrap')).rejects.toThrow('CLOUD_NOT_CONFIGURED');
  expect(server.asked).toEqual([]);
});

test('an answer that never comes is given up', async () => {
  const slow = new Map<string, () => void>();
  answer = ({ body }) => new Promise((resolve) => slow.set(`${body.operation}`, () => resolve({})));
  const call = await callAs(session('anna'));
  const timers = jest.spyOn(global, 'setTimeout');
  const waiting = [
    call('state').catch((error) => error.message),
    call('media').catch((error) => error.message),
    call('ai_generate').catch((error) => error.message),
  ];
  while (slow.size < 3) await new Promise((resolve) => setImmediate(resolve));
  const fire = (limit: number) => {
    for (const [work, time] of timers.mock.calls) if (time === limit) (work as () => void)();
  };
  fire(45_000);
  expect(await waiting[2]).toBe('NETWORK_UNAVAILABLE');
  fire(120_000);
  expect(await waiting[1]).toBe('NETWORK_UNAVAILABLE');
  slow.get('state')?.();
  expect(await waiting[0]).toEqual({});
  timers.mockRestore();
});

describe('selections are asked for in their region', () => {
  const path = (region: boolean) => `/functions/v1/brenta${region ? '?forceFunctionRegion=eu-west-3' : ''}`;
  test.each<[string, Answer, boolean[]]>([
    ['and elsewhere when it cannot be reached', undefined, [true, false]],
    ['and elsewhere when its answer breaks off', { body: '{"configured":' }, [true, false]],
    ['and elsewhere when nobody is there', { headers: { 'x-relay-error': 'true' } }, [true, false]],
    ['once, when it refuses', { status: 400, body: { code: 'AI_BUSY' } }, [true]],
  ])('%s', async (_what, reply, regions) => {
    answer = (asked) => (asked.path === path(true) ? reply : { body: { configured: true } });
    await (await callAs(session('anna')))('ai_status').catch(() => {});
    expect(server.asked.map((asked) => asked.path)).toEqual(regions.map(path));
  });
});

test('a keystore that can’t be read signs nobody out', async () => {
  answer = () => ({ body: {} });
  const secrets = memoryStorage();
  const { getItem } = secrets;
  const call = await callAs(session('anna'), secrets);
  await call('bootstrap', {}, 'anna');
  secrets.getItem = () => Promise.reject(new Error('Keystore busy'));
  await expect(call('bootstrap', {}, 'anna')).rejects.toThrow('AUTH_TIMEOUT');
  secrets.getItem = getItem;
  await call('bootstrap', {}, 'anna');
  expect(failures).toEqual([]);
});
