/*
 * Runs `sendNotices` and `receiptsOf` against a local server that plays the push service, and
 * looks at the requests it got. The tests share that server, which is reset before each of them,
 * so every test sets its own answers first. Clock, log and database are small fakes, which hold
 * just what the tested path touches.
 */
import type { PushNotice, Services } from '@/server/functions/services';
import { receiptsOf, sendNotices } from './pushService';
import { openReceivers } from './testing/receivers';

const now = Date.UTC(2026, 4, 10, 12);
const noticeTo = (token: string, until?: number): PushNotice => ({
  token,
  until,
  title: 'Kerno',
  body: 'Привет',
  channel: 'couple',
  data: {},
  tag: `to ${token}`,
});

let receivers: Awaited<ReturnType<typeof openReceivers>>;
beforeAll(async () => {
  receivers = await openReceivers();
});
beforeEach(() => receivers.reset());
afterAll(() => receivers.close());

test('what is no news any more is not sent, and the rest waits only so long for a phone that is off', async () => {
  receivers.on('/push/send', ({ body }) => [200, { data: body.map(() => ({ status: 'ok' })) }]);
  // Only the clock is needed: all tickets are `ok`, so neither the log nor the database is
  // touched.
  const services = { now: () => now } as Services;
  const inAYear = now + 365 * 86_400_000;
  const notices = [
    noticeTo('always'),
    noticeTo('soon', now + 90_500),
    noticeTo('late', now),
    noticeTo('for long', inAYear),
  ];
  expect(await sendNotices(services, { address: `${receivers.address}/push/send` }, notices)).toEqual([]);
  const [{ body } = { body: [] }] = receivers.at('/push/send');
  // Arrays have to match in length, so this also shows that `late` is missing: its `until` equals
  // the clock, and only later ones are sent. 90.5 seconds are rounded up to 91, and a year is cut
  // to 28 days, 2,419,200 seconds.
  expect(body).toMatchObject([
    { to: 'always', tag: 'to always' },
    { to: 'soon', ttl: 91 },
    { to: 'for long', ttl: 2_419_200 },
  ]);
  // `toMatchObject` lets additional fields pass, so the missing `ttl` needs a check of its own.
  expect(body[0]).not.toHaveProperty('ttl');
});

test('a key that is not good any more stands in the log, with what to do', async () => {
  const log: string[] = [];
  const removed: unknown[] = [];
  const services = {
    now: () => now,
    log: (text: string) => void log.push(text),
    database: { query: async (_: string, values: unknown[]) => removed.push(...values) },
  } as unknown as Services;
  // The 0 replaces the wait of 20 seconds before receipts are asked for.
  const look = receiptsOf(services, { address: `${receivers.address}/push/send` }, 0);
  const refused = (error: string) => ({ status: 'error', details: { error } });
  const notices = ['a', 'b', 'c', 'd'].map((token) => noticeTo(token));
  const tickets = notices.map(({ token }) => ({ status: 'ok' as const, id: `ticket-${token}` }));

  // There are no receipts yet, so the next notices are looked at as well.
  receivers.on('/push/getReceipts', () => [200, { data: {} }]);
  await look(notices, tickets);
  const receipts = {
    'ticket-a': refused('InvalidCredentials'),
    'ticket-b': refused('InvalidCredentials'),
    'ticket-c': refused('DeviceNotRegistered'),
  };
  receivers.on('/push/getReceipts', () => [200, { data: receipts }]);
  // The first round gets receipts, so the second returns before it asks. With the empty answer
  // above, that makes two requests for three looks.
  for (let time = 0; time < 2; time += 1) await look(notices, tickets);
  expect(receivers.at('/push/getReceipts')).toHaveLength(2);
  expect(receivers.at('/push/getReceipts')[1]?.body).toEqual({ ids: tickets.map(({ id }) => id) });
  // Two notices failed for the same reason, which is logged once. `ticket-d` has no receipt and
  // counts as passed on.
  expect(log).toEqual([expect.stringMatching(/InvalidCredentials.*new FCM key/)]);
  expect(removed).toEqual(['c']);
});
