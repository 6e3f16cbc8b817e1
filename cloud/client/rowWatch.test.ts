import type { TestSession } from '@/cloud/testing/cloudDevice';
import { cloudDevice } from '@/cloud/testing/cloudDevice';
import { hangUp, startTestServer, type TestServer } from '@/server/testing/testServer';
import { createRowWatch } from './rowWatch';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

test('every change of the row is heard, also by who listens again a moment after stopping', async () => {
  const [anna, boris] = await server.newPair();
  const { pair } = await anna.call('bootstrap');
  const { data } = await anna.client.auth.getSession();
  const device = await cloudDevice(server.url, data.session as unknown as TestSession);
  const watchRow = createRowWatch(device.getCloudClient);

  /** Ends as soon as the connection is there. */
  const listen = async () => {
    const heard: number[] = [];
    let stop = () => {};
    await new Promise<void>((resolve) => {
      stop = watchRow({
        name: `pair:${pair.id}`,
        table: 'pair_revisions',
        filter: `pair_id=eq.${pair.id}`,
        changed: ({ revision }) => heard.push(revision),
        connected: (up) => up && resolve(),
      });
    });
    return { heard, stop };
  };
  const first = await listen();
  first.stop();
  const second = await listen();
  const message = { id: 'm', from: 'partner', text: 'Привет', time: '12:00' } as const;
  const { revision } = await boris.send({ type: 'MESSAGE', message });
  while (!second.heard.length) await new Promise((resolve) => setTimeout(resolve, 10));
  expect([first.heard, second.heard]).toEqual([[], [revision]]);
  second.stop();
  const client = device.getCloudClient();
  if (client) await hangUp(client);
});
