import { adultContentAge } from '@/domain/pair/adultContent';
import { openClient, phoneOf, startTestServer, type TestServer } from '@/server/testing/testServer';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer({ functions: { trials: true } });
});
afterAll(() => server.close());

const post = (what: string, fields: Record<string, string> = {}) =>
  fetch(`${server.url}/__brenta/trials/${what}`, { method: 'POST', body: new URLSearchParams(fields) });

test('two people who have found each other already, and a request that fails once', async () => {
  expect(await (await post('pair')).text()).toContain('Борис');
  const record = await (await fetch(`${server.url}/__brenta/trials/record`)).json();
  const [, { email, password }] = record.accounts;
  const client = openClient(server.url);
  const { data } = await client.auth.signInWithPassword({ email, password });
  const boris = phoneOf(client, data.user?.id ?? '');
  const { pair, profile, state } = await boris.call('bootstrap');
  expect(pair).toMatchObject({ role: 'partner', connected: true });
  expect(profile.onboarding_step).toBe('done');
  expect([adultContentAge(state, 'me'), adultContentAge(state, 'partner')]).toEqual(['adult', 'adult']);

  await post('obstacle', { operation: 'bootstrap', delay: '300', refusal: 'SERVER_ERROR' });
  const start = Date.now();
  await expect(boris.call('bootstrap')).rejects.toThrow('SERVER_ERROR');
  expect(Date.now() - start).toBeGreaterThan(290);
  expect(await boris.call('bootstrap')).toHaveProperty('state');
});

test('a server without the setting knows nothing of this', async () => {
  const ordinary = await startTestServer();
  try {
    expect((await fetch(`${ordinary.url}/__brenta/trials/record`)).status).toBe(404);
    const phone = await ordinary.newPhone('Анна');
    await expect(phone.call('trial_state', { state: {} })).rejects.toThrow('INVALID_OPERATION');
  } finally {
    await ordinary.close();
  }
});
