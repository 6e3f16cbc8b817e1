/*
 * Listens to the row of a pair over a real channel while the partner changes it by sending
 * messages. Each listener records the revisions it hears and the changes of its connection, and
 * the tests compare both lists. The waiting is done by polling these lists, since the server's
 * messages come at no fixed time.
 */
import type { TestSession } from '@/cloud/testing/cloudDevice';
import { cloudDevice } from '@/cloud/testing/cloudDevice';
import { hangUp, startTestServer, type TestServer } from '@/server/testing/testServer';
import { createRowWatch } from './rowWatch';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

/** Somebody with a pair, who listens to it as the application does. */
async function listener({ newPair, url }: TestServer) {
  const [anna, boris] = await newPair();
  const { pair } = await anna.call('bootstrap');
  const { data } = await anna.client.auth.getSession();
  // The listener is a device of its own that takes over Anna's session, so the test can spoil its
  // token or hang it up separately.
  const device = await cloudDevice(url, data.session as unknown as TestSession);
  const client = device.getCloudClient();
  if (!client) throw new Error('There is no cloud');
  const watchRow = createRowWatch(() => client);
  const listen = () => {
    const heard: number[] = [];
    const connections: boolean[] = [];
    const stop = watchRow({
      name: `pair:${pair.id}`,
      table: 'pair_revisions',
      filter: `pair_id=eq.${pair.id}`,
      changed: ({ revision }) => heard.push(revision),
      connected: (up) => connections.push(up),
    });
    return { heard, connections, stop };
  };
  const change = async (): Promise<number> => {
    const message = { id: crypto.randomUUID(), from: 'partner', text: 'Привет', time: '12:00' } as const;
    return (await boris.send({ type: 'MESSAGE', message })).revision;
  };
  return { client, listen, change };
}

async function until(holds: () => boolean) {
  while (!holds()) await new Promise((resolve) => setTimeout(resolve, 10));
}

test('every change of the row is heard, also by who listens again a moment after stopping', async () => {
  const { client, listen, change } = await listener(server);
  const first = listen();
  await until(() => first.connections.includes(true));
  first.stop();
  // The old channel is still closing and has the same name. The new one must wait for that, or the
  // client would hand out the old channel again.
  const second = listen();
  await until(() => second.connections.includes(true));
  const revision = await change();
  await until(() => second.heard.length > 0);
  expect([first.heard, second.heard]).toEqual([[], [revision]]);
  second.stop();
  await hangUp(client);
});

test('a channel counts from when the server listens, and one that it closes is opened again', async () => {
  const slow = await startTestServer({ listensAfter: 1500 });
  const { client, listen, change } = await listener(slow);
  const { heard, connections, stop } = listen();
  // Joined is not enough: this server begins to listen to the table 1.5 seconds later. The change
  // made in between is not heard, and no connection may be reported yet.
  await until(() => client.getChannels()[0]?.state === 'joined');
  await change();
  expect([heard, connections]).toEqual([[], []]);
  await until(() => connections.length > 0);

  // A token that belongs to nobody makes the server close the channel. The watch reports the loss,
  // waits between half a second and a second, and opens a new channel after setting the token
  // again.
  await client.realtime.setAuth('of nobody');
  await until(() => connections.length > 2);
  const revision = await change();
  await until(() => heard.length > 0);
  // The list has only the revision from after the reopening. The change from before the server
  // listened is not delivered later, which is why callers are told about the connection.
  expect([heard, connections]).toEqual([[revision], [true, false, true]]);
  stop();
  await hangUp(client);
  await slow.close();
});
