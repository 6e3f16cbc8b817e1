/*
 * Measures a running test server over real HTTP: first how the age of a pair and the tags of a
 * device affect one request, then whether many devices can write at once. Both parts work through
 * `openDevice`, which keeps the tags of the latest answer and sends them along with the next
 * request. The two parts run one after the other on the same server, so the load of the second
 * doesn't reach the times of the first.
 */
import { Agent, request } from 'node:http';
import type { PairState } from '@/domain/records/pairState';
import { type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import { median } from './median';
import { yearsTogether } from './pairs/yearsTogether';
import type { Result } from './run';

export async function run(): Promise<Result[]> {
  const past = yearsTogether(2, Date.now());
  const server = await startTestServer({ functions: { trials: true } });
  try {
    return [...(await compareAges(server, past)), await writeTogether(server)];
  } finally {
    await server.close();
  }
}

/**
 * Compares a message in a pair of two years with one in a new pair, and a request when nothing is new with one for
 * everything.
 */
async function compareAges(server: TestServer, past: PairState): Promise<Result[]> {
  const [newcomer] = await server.newPair();
  const [oldHand] = await server.newPair();
  // The long history has to be in place before `openDevice`, whose first request fetches the state
  // and takes over its tags.
  await oldHand.call('trial_state', { state: past });
  const [young, old] = [await openDevice(server, newcomer), await openDevice(server, oldHand)];

  const times = {
    young: [] as number[],
    old: [] as number[],
    nothing: [] as number[],
    everything: [] as number[],
  };
  const measure = async (list: number[], work: () => Promise<unknown>) => {
    const start = performance.now();
    await work();
    list.push(performance.now() - start);
  };
  // In turns, so that a busy machine slows all of them down alike.
  for (let round = 0; round < 100; round += 1) {
    await measure(times.young, () => young.write());
    await measure(times.old, () => old.write());
    // Not measured: it brings the tags up to date after the write, so that the next request really
    // finds nothing new.
    await old.ask('state');
    await measure(times.nothing, () => old.ask('state'));
    // These parameters override the remembered tags. JSON leaves out a key that is undefined, so
    // the server gets no `knownTag` at all.
    await measure(times.everything, () => old.ask('state', { sectionTags: {}, knownTag: undefined }));
  }
  return [
    {
      name: 'an action after 23,000 messages / in a new pair',
      ratio: median(times.old) / median(times.young),
      limit: 3,
    },
    {
      name: 'asking when nothing is new / for everything',
      ratio: median(times.nothing) / median(times.everything),
      limit: 0.1,
    },
  ];
}

/** 200 pairs at once: none of them may fail. */
async function writeTogether(server: TestServer): Promise<Result> {
  const phones: Phone[] = [];
  while (phones.length < 200) {
    phones.push(...(await Promise.all(['Аня', 'Ира', 'Оля', 'Юля'].map(server.newPhone))));
  }
  const devices = await Promise.all(phones.map((phone) => openDevice(server, phone)));
  // All 1,000 writes, five for each of the 200 devices, start before any is awaited. `allSettled`
  // then waits for the last one even if some fail, so the server isn't closed under open requests.
  const writes = devices.flatMap((device) => Array.from({ length: 5 }, () => device.write()));
  const failed = (await Promise.allSettled(writes)).filter(({ status }) => status === 'rejected');
  // Here `ratio` is a plain count, and with a limit of 0 a single failed write fails the bench.
  return { name: '200 pairs writing at once: failures', ratio: failed.length, limit: 0 };
}

/**
 * A phone that tells the server in each request what it already has, as the application does. So the server sends only
 * the rest.
 */
async function openDevice(server: TestServer, { client }: Phone) {
  const { data } = await client.auth.getSession();
  // Keeps connections open between requests, so that later ones needn't spend measured time on
  // connecting.
  const agent = new Agent({ keepAlive: true });
  const headers = {
    Authorization: `Bearer ${data.session?.access_token}`,
    'Content-Type': 'application/json',
  };
  let tags: object = {};

  const ask = async (operation: string, parameters: object = {}) => {
    // The order matters: `parameters` come last and so win over the remembered tags.
    const body = { operation, chatScope: {}, chatHistoryIds: [], ...tags, ...parameters };
    const answer = await new Promise<Record<string, unknown>>((resolve, reject) => {
      const sent = request(`${server.url}/functions/v1/brenta`, { method: 'POST', agent, headers });
      sent.on('error', reject);
      sent.on('response', async (response) => {
        const text = Buffer.concat(await response.toArray()).toString();
        if (response.statusCode === 200) resolve(JSON.parse(text));
        else reject(new Error(text));
      });
      sent.end(JSON.stringify(body));
    });
    const { sectionTags, mediaTag: knownMediaTag, stateTag: knownTag } = answer;
    // The answer's `mediaTag` and `stateTag` go back under other names. An answer without
    // `sectionTags` leaves the earlier tags as they are.
    if (sectionTags) tags = { sectionTags, knownMediaTag, knownTag };
    return answer;
  };
  const write = () => {
    const message = { id: crypto.randomUUID(), from: 'me', text: 'Уже бегу', time: '12:00' };
    return ask('action', { operationId: crypto.randomUUID(), action: { type: 'MESSAGE', message } });
  };
  // Without tags yet, this first request gets the whole state, so that the caller's measurements
  // begin with a device that is up to date.
  await ask('state');
  return { ask, write };
}
