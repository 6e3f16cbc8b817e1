/*
 * Checks which phones hear of a change over their channels, with real clients against one test
 * server that all tests share. The tests join channels with `listen`, wait with `until` for the
 * server to be listening, make a change and then look at the revisions that arrived. That wait
 * matters, since a change made before it is never told later. The clock is shared too: the last
 * test moves `ahead` forward and nothing sets it back, so a test put after it would begin 70
 * minutes later.
 */
import type { SupabaseClient } from '@supabase/supabase-js';
import { type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';

let server: TestServer;
let ahead = 0;
beforeAll(async () => {
  // Kept before the spy replaces it: a mock that called `Date.now` itself would never return.
  // Timers still run at their real pace.
  const realNow = Date.now;
  jest.spyOn(Date, 'now').mockImplementation(() => realNow() + ahead);
  server = await startTestServer();
});
afterAll(() => server.close());

/** Opens a channel as the application does, and notes what comes. */
function listen(client: SupabaseClient, table: string, filter: string) {
  // Both lists go on filling after they are returned. `statuses` mixes two sources in order of
  // arrival: what the client says of its subscription, and the status of the server's "system"
  // messages.
  const revisions: unknown[] = [];
  const statuses: string[] = [];
  client
    .channel(`${table}:${filter}:${Math.random()}`)
    .on('system', {}, ({ status }) => statuses.push(status))
    .on('postgres_changes', { event: 'UPDATE', schema: 'public', table, filter }, ({ new: row }) => {
      revisions.push(row.revision);
    })
    .subscribe((status) => statuses.push(status));
  return { revisions, statuses };
}

const listenToPair = (phone: Phone, pairId: string) =>
  listen(phone.client, 'pair_revisions', `pair_id=eq.${pairId}`);

/**
 * "SUBSCRIBED" only means that the join was answered. The "ok" comes later, once the server has
 * looked up which rows this person may hear of.
 */
const listens = ({ statuses }: { statuses: string[] }) => statuses.includes('ok');

async function until(holds: () => boolean) {
  // Gives up after 2000 waits of 10 ms, about 20 seconds.
  for (let i = 0; !holds(); i++) {
    if (i === 2000) throw new Error('It has not come to this');
    await new Promise((resolve) => setTimeout(resolve, 10));
  }
}

const say = (phone: Phone, text: string) =>
  phone.send({
    type: 'MESSAGE',
    message: { id: crypto.randomUUID(), from: 'me', text, time: '12:00' },
  } as never);

test('both partners hear of a change, and nobody else', async () => {
  const [anna, boris] = await server.newPair();
  const { pair } = await anna.call('bootstrap');
  const clara = await server.newPhone('Клара');

  const heard = [listenToPair(anna, pair.id), listenToPair(boris, pair.id)];
  const silent = [
    listenToPair(clara, pair.id),
    listen(clara.client, 'account_pair_signals', `user_id=eq.${anna.id}`),
    listen(clara.client, 'pair_revisions', `user_id=eq.${clara.id}`),
    listen(clara.client, 'users', `id=eq.${clara.id}`),
  ];
  // Clara's channels get their "ok" as well, because anyone signed in may join. Without this wait
  // her silence would prove nothing: she might just not be listening yet.
  await until(() => [...heard, ...silent].every(({ statuses }) => statuses.length > 1));
  expect(heard.map(({ statuses }) => statuses)).toEqual(Array(2).fill(['SUBSCRIBED', 'ok']));

  const { signalRevision } = await say(anna, 'Привет');
  await until(() => heard.every(({ revisions }) => revisions.length > 0));
  expect(heard.map(({ revisions }) => revisions)).toEqual([[signalRevision], [signalRevision]]);
  expect(silent.flatMap(({ revisions }) => revisions)).toEqual([]);
});

test("a message is told once: that it was read, the reader's other devices learn when they ask", async () => {
  const [anna, boris] = await server.newPair();
  const { pair } = await boris.call('bootstrap');
  const heard = listenToPair(anna, pair.id);
  await until(() => listens(heard));

  const first = await say(anna, 'Спишь?');
  const unread = await boris.call('state');
  const read = await boris.send({ type: 'CHAT_READ', person: 'partner' });
  expect(read.signalRevision).toBeGreaterThan(unread.signalRevision);
  const other = await boris.call('state', { knownTag: unread.stateTag });
  expect(other.state.chatRead.partner).toEqual(read.state.chatRead.partner);
  expect(other.state.chatRead.partner).not.toEqual(unread.state.chatRead.partner);

  // This message marks the end of the wait. A connection keeps its order, so had the reading been
  // told, its revision would stand between these two by the time the second arrives.
  const second = await say(anna, 'Спи');
  await until(() => heard.revisions.includes(second.signalRevision));
  expect(heard.revisions).toEqual([first.signalRevision, second.signalRevision]);
});

test('who leaves hears of it, and no more of the pair', async () => {
  const [anna, boris] = await server.newPair();
  const { pair } = await anna.call('bootstrap');
  const [staying, leaving] = [listenToPair(anna, pair.id), listenToPair(boris, pair.id)];
  const own = listen(boris.client, 'account_pair_signals', `user_id=eq.${boris.id}`);
  await until(() => [staying, leaving, own].every(listens));

  const plan = await boris.call('account_action_preview');
  await boris.call('account_action', { ...plan, action: 'leave', word: 'покинуть', requestId: 'leave' });
  await until(() => own.revisions.length > 0);
  // The leaving itself may have been told to this channel, so the count is compared with what it
  // is now and not with zero.
  const before = leaving.revisions.length;
  const { signalRevision } = await say(anna, 'Пока');
  await until(() => staying.revisions.includes(signalRevision));
  expect(leaving.revisions).toHaveLength(before);
});

test('the other phones of a deleted account hear of it', async () => {
  const anna = await server.newPhone('Анна');
  const other = listen(anna.client, 'account_pair_signals', `user_id=eq.${anna.id}`);
  await until(() => listens(other));
  const plan = await anna.call('account_action_preview');
  await anna.call('account_action', { ...plan, action: 'delete', word: 'удалить', requestId: 'delete' });
  await until(() => other.revisions.length > 0);
});

test('a channel lasts as long as its token, and goes on with the next one', async () => {
  const [anna, boris] = await server.newPair();
  const { pair } = await anna.call('bootstrap');
  const channels = [listenToPair(anna, pair.id), listenToPair(boris, pair.id)] as const;
  await until(() => channels.every(listens));

  ahead += 50 * 60_000;
  await anna.client.auth.refreshSession();
  // Boris's token is now 70 minutes old and Anna's new one 20, so a token's life has to lie
  // between the two.
  ahead += 20 * 60_000;
  // The server notices an expired token only when it has a change to tell. This message therefore
  // closes Boris's channel, and he doesn't get its revision.
  await say(anna, 'Ещё здесь?');
  await until(() => channels[0].revisions.length > 0 && channels[1].statuses.includes('CLOSED'));
  expect(channels[1]).toEqual({ revisions: [], statuses: ['SUBSCRIBED', 'ok', 'error', 'CLOSED'] });
});
