/*
 * Times the phone's queue of unsent actions and its cached state in plain Node, with storage in
 * memory and stubs for the server. Four measurements share one clock reading: adding actions while
 * nothing can be sent, emptying a long queue, opening from the cache, and the share of the cache
 * that one message changes. Each result is a ratio of two values from the same run, so that the
 * speed of the machine matters little.
 */
import { snapshotTexts, storedSnapshot } from '@/cloud/account/snapshotCache';
import { createForegroundPolling } from '@/cloud/client/foregroundPolling';
import { createSyncQueue, type SyncQueueConfig } from '@/cloud/outbox/outbox';
import { createRemoteStoreMaker } from '@/cloud/remote/remoteStore';
import type { AccountSnapshot } from '@/domain/records/account';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { createOptimisticState } from '@/host/state/optimisticState';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import type { StoreAction } from '@/store/actions';
import { CHAT_CACHE_LIMIT } from '@/store/dialogue/chatHistoryCache';
import { reducer } from '@/store/reducer';
import { livedInState } from '@/store/testing/livedInState';
import { median } from './median';
import { yearsTogether } from './pairs/yearsTogether';
import type { Result } from './run';

const QUEUED = 100;
const ROUNDS = 60;

/** A pair with as much of its dialogue as a phone keeps. */
function pairOnAPhone(now: number): PairState {
  const state = livedInState(now);
  // Fills the dialogue up to exactly the cache limit. If the state already has that many messages,
  // the length is zero or negative, and `Array.from` adds nothing.
  const earlier = Array.from(
    { length: CHAT_CACHE_LIMIT - state.messages.length },
    (_, index): ChatMessage => {
      const from = index % 2 ? 'me' : 'partner';
      // The index serves as a time in the first milliseconds of 1970, so these messages are in
      // order among themselves and older than any with a present-day time.
      return { id: `earlier-${index}`, from, text: 'Скоро буду', time: '11:00', createdAt: index };
    },
  );
  return { ...state, messages: [...earlier, ...state.messages] };
}

/** A queue whose server never answers, and what the screens show of it. */
function phoneWithoutServer(confirmed: PairState, key: string) {
  const show = createOptimisticState(confirmed.activePerson, reducer);
  const phone = { shown: undefined as PairState | undefined, queued: 0 };
  // A promise that never settles is neither success nor failure, so no action is confirmed or
  // rejected while the measurement runs.
  const never = () => new Promise<never>(() => {});
  const config: SyncQueueConfig<PairState> = {
    key,
    storage: memoryStorage(),
    read: never,
    send: never,
    upload: async (action) => action,
    id: () => `${phone.queued++}`,
    base: () => {},
    changed: (items) => {
      // When `show` yields nothing, the state shown before stays in place.
      phone.shown = show(confirmed, items) ?? phone.shown;
    },
  };
  // `Object.assign` returns the same object that `changed` writes to. A spread copy would keep
  // `shown` undefined for the callers.
  return Object.assign(phone, { queue: createSyncQueue(config) });
}

/** Checks that writing a message without a connection takes no longer when a hundred others are already waiting. */
async function measureQueuing(state: PairState, now: number): Promise<Result[]> {
  // One list for each place in the queue: `times[0]` collects the first action's time from all 60
  // rounds, `times[99]` that of the hundredth.
  const times = Array.from({ length: QUEUED }, (): number[] => []);
  let unseen = 0;
  for (let round = 0; round < ROUNDS; round += 1) {
    // Each round starts with an empty queue of its own, so that place 0 really has nothing waiting
    // before it.
    const phone = phoneWithoutServer(state, `queue-${round}`);
    await phone.queue.start();
    for (const [index, list] of times.entries()) {
      const id = `${now}-${index}`;
      const message = { id, from: state.activePerson, text: 'Уже бегу', time: '12:00' };
      const action: StoreAction = { type: 'MESSAGE', message, now };
      const start = performance.now();
      phone.queue.enqueue(action);
      list.push(performance.now() - start);
      // Read right after `enqueue`, with no await between, so the message counts as shown only if
      // the queue has called `changed` synchronously. The check stands outside the timed part.
      if (phone.shown?.messages.at(-1)?.id !== id) unseen += 1;
      // Lets the promise callbacks that this action has set off run now, rather than during the
      // timing of a later one.
      await new Promise((resolve) => setImmediate(resolve));
    }
    phone.queue.stop();
  }
  // The ratio takes the last ten places together, 10 × 60 = 600 timings, against the 60 timings of
  // the first place.
  return [
    { name: 'actions that were not shown at once', ratio: unseen, limit: 0 },
    {
      name: 'queuing the 100th action / queuing the first',
      ratio: median(times.slice(-10).flat()) / median(times[0] ?? []),
      limit: 2,
    },
  ];
}

/**
 * Sends what has waited for weeks without a connection. The work for one action must not grow with the number of
 * those that still wait.
 */
async function measureSending(now: number): Promise<Result> {
  // Gives the average ms for one action when `count` of them are waiting at the start.
  const timeOfOne = async (count: number) => {
    const action = (id: string): StoreAction => ({
      type: 'MESSAGE',
      message: { id, from: 'me', text: 'Уже бегу', time: '12:00' },
      now,
    });
    // Put into the storage as JSON under the queue's own key, these are found by the queue when it
    // starts, as if left by an earlier run of the application.
    const left = Array.from({ length: count }, (_, index) => ({
      id: `${index}`,
      action: action(`${index}`),
    }));
    let start = 0;
    const ended = new Promise<number>((resolve) => {
      const queue = createSyncQueue<void>({
        key: 'queue',
        storage: memoryStorage({ queue: JSON.stringify(left) }),
        read: async () => {},
        send: async () => {},
        upload: async (each) => each,
        id: () => '',
        base: () => {},
        changed(items) {
          // Only the first call sets the start, so what the queue does before it first reports its
          // items isn't timed.
          start ||= performance.now();
          // The empty list marks the end, so the time covers the whole queue and is divided by
          // `count` below. If 250 actions take 100 ms and 1000 take 400 ms, both come to 0.4 ms
          // and the ratio is 1.
          if (items.length === 0) resolve(performance.now());
        },
      });
      void queue.start();
    });
    return ((await ended) - start) / count;
  };
  const times = { few: [] as number[], many: [] as number[] };
  // Both sizes are timed in every round, so that a busy spell of the machine touches both.
  for (let round = 0; round < 9; round += 1) {
    times.few.push(await timeOfOne(250));
    times.many.push(await timeOfOne(1000));
  }
  return {
    name: 'sending one of 1000 that wait / one of 250',
    ratio: median(times.many) / median(times.few),
    limit: 4,
  };
}

/** Checks that the application opens quickly with the pair's state from the device while the server doesn't answer. */
async function measureStart(state: PairState): Promise<Result> {
  const profile = { id: 'anna' } as AccountSnapshot['profile'];
  const pair = { id: 'pair', role: state.activePerson, connected: true };
  const texts = snapshotTexts({ profile, pair, state });
  // The disk holds the texts that the application's own cache code makes, so the reading below
  // meets the real format.
  const disk = memoryStorage(Object.fromEntries(texts));
  const makeRemoteStore = createRemoteStoreMaker({
    // Restoring has to finish with what is in the cache, since a wait for this call would never
    // end.
    call: () => new Promise<never>(() => {}),
    watchRow: () => () => {},
    uploadActionMedia: async (action) => action,
    foregroundPolling: createForegroundPolling({ lifecycle: () => 'active', watchLifecycle: () => () => {} }),
    watchWebConnectionRecovery: () => () => {},
  });
  const times = { parse: [] as number[], open: [] as number[] };
  for (let round = 0; round < ROUNDS; round += 1) {
    const start = performance.now();
    // Parsing the same texts is the yardstick: it is work that no opening from the cache can do
    // without.
    for (const text of texts.values()) JSON.parse(text);
    const parsed = performance.now();
    // The opening is timed from here, through reading the snapshot and restoring the remote store,
    // until the queue has started.
    const seed = (await storedSnapshot(disk, profile.id)).snapshot?.state;
    if (!seed) throw new Error('The cache is empty');
    const remote = makeRemoteStore(profile.id, pair.id, pair.role, () => {}, undefined, disk);
    const phone = phoneWithoutServer(await remote.restore(seed), `start-${round}`);
    await phone.queue.start();
    times.open.push(performance.now() - parsed);
    times.parse.push(parsed - start);
    // Also catches a queue that has started without reporting anything, as `shown` is then still
    // undefined. It runs after the clock has stopped.
    if (phone.shown?.messages.length !== state.messages.length) throw new Error('The state is not shown');
    phone.queue.stop();
  }
  return {
    name: 'opening without a server / reading the cached state',
    ratio: median(times.open) / median(times.parse),
    limit: 2,
  };
}

/** Checks that a new message has only a small part of the pair's state written to the device. */
function measureWriting(now: number): Result {
  const profile = { id: 'anna' } as AccountSnapshot['profile'];
  const past = yearsTogether(2, now);
  // The pair's state as the server sends it: with only the last page of the dialogue.
  const before = { ...past, messages: past.messages.slice(-50), chatRead: { me: {}, partner: {} } };
  const message = { id: 'new', from: before.activePerson, text: 'Уже бегу', time: '12:00' };
  // Uses the application's own reducer, so whatever else a message changes in the state is counted
  // too.
  const after = reducer(before, { type: 'MESSAGE', message, now });
  const pair = { id: 'pair', role: before.activePerson, connected: true };
  // Both states are turned into texts by key, which lets the parts be compared one by one.
  const [known, texts] = [before, after].map((state) => snapshotTexts({ profile, pair, state }));
  const size = (entries: [string, string][]) => entries.reduce((sum, [, text]) => sum + text.length, 0);
  const all = [...(texts ?? [])];
  // A part counts as written if its text differs from the one before or its key is new. With
  // 100,000 characters in all and 20,000 in such parts, the ratio is 0.2. Lengths are in
  // characters, not bytes.
  return {
    name: 'written to the device for a message / the whole pair after two years',
    ratio: size(all.filter(([key, text]) => known?.get(key) !== text)) / size(all),
    limit: 0.25,
  };
}

/**
 * The measurements run strictly one after another, as work that overlapped on the one thread would
 * spoil the times.
 */
export async function run(): Promise<Result[]> {
  const now = Date.now();
  const state = pairOnAPhone(now);
  return [
    ...(await measureQueuing(state, now)),
    await measureSending(now),
    await measureStart(state),
    measureWriting(now),
  ];
}
