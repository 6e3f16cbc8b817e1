import { snapshotTexts, storedSnapshot } from '@/cloud/account/snapshotCache';
import { createCloudCall } from '@/cloud/client/cloudCall';
import { createForegroundPolling } from '@/cloud/client/foregroundPolling';
import { orNetworkFailure } from '@/cloud/client/networkFailure';
import { createRowWatch } from '@/cloud/client/rowWatch';
import { createSyncQueue } from '@/cloud/outbox/outbox';
import type { OutboxItem, SyncStatus } from '@/cloud/outbox/outboxItems';
import { outboxKey } from '@/cloud/outbox/outboxKey';
import { createRemoteStoreMaker } from '@/cloud/remote/remoteStore';
import type { AccountSnapshot } from '@/domain/records/account';
import type { PairState } from '@/domain/records/pairState';
import { lastingStorage } from '@/platform/storage/lastingStorage';
import { plainStore, readable } from '@/platform/storage/storageTypes';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import type { StoreAction } from '@/store/actions';
import { reducer } from '@/store/reducer';
import { cloudDevice, type TestSession } from './cloudDevice';

/** What stays on a phone when it goes off. */
export type Disk = ReturnType<typeof memoryStorage>;
export const newDisk = (): Disk => memoryStorage();

/**
 * A phone with the application running on it, put together as the application does it, but for the screens.
 * `refusesWrites` is asked at every write to the disk, and `story` gets a line for all that is sent.
 */
export async function startPhone(
  server: string,
  session: TestSession,
  disk: Disk,
  refusesWrites: () => boolean = () => false,
  story: string[] = [],
) {
  const userId = session.user.id;
  let off = false;
  const whileOn =
    <Given extends unknown[]>(write: (...given: Given) => Promise<void>) =>
    async (...given: Given) => {
      if (off || refusesWrites()) throw new Error('full');
      await write(...given);
    };
  const storage = lastingStorage({
    ...disk,
    setItem: whileOn(disk.setItem),
    setItems: whileOn(disk.setItems),
    removeItem: whileOn(disk.removeItem),
  });
  const { getCloudClient } = await cloudDevice(server, session);
  const call = createCloudCall(getCloudClient);
  const foreground = { lifecycle: () => 'active' as const, watchLifecycle: () => () => {} };

  let { snapshot: full } = await storedSnapshot(disk, userId);
  while (!full) full = await call('bootstrap', undefined, userId).catch(() => undefined);
  const account: AccountSnapshot = full;
  const { pair, state: seed } = account;
  if (!pair || !seed) throw new Error('This person has no pair');
  const keep = async (snapshot: AccountSnapshot) => {
    if (!off && !refusesWrites()) await disk.setItems(snapshotTexts(snapshot));
  };
  await keep(account);

  const remote = createRemoteStoreMaker({
    call,
    watchRow: createRowWatch(getCloudClient),
    uploadActionMedia: async (action) => action,
    foregroundPolling: createForegroundPolling(foreground),
    watchWebConnectionRecovery: () => () => {},
  })(
    userId,
    pair.id,
    pair.role,
    takeIn,
    () => call('bootstrap', undefined, userId),
    plainStore(storage, readable),
  );

  function takeIn(snapshot: AccountSnapshot, mediaUrls: Record<string, string>) {
    phone.mediaUrls = mediaUrls;
    void keep(snapshot);
  }

  const phone = {
    remote,
    confirmed: seed,
    mediaUrls: {} as Record<string, string>,
    items: [] as OutboxItem[],
    status: { phase: 'ready', pending: 0 } as SyncStatus,
    /** As the screens see it. */
    shown: (): PairState =>
      phone.items.reduce((state, { action }) => reducer(state, action), phone.confirmed),
    enqueue: (action: StoreAction) => queue.enqueue(action),
    retry: () => queue.retry(),
    /** The connection is back. */
    recover: () => queue.recover(),
    /** At any moment, with nothing brought to an end. Whoever does so also ends the client's connection. */
    switchOff() {
      off = true;
      unsubscribe();
      queue.stop();
      return getCloudClient();
    },
  };
  const queue = createSyncQueue<PairState>({
    key: outboxKey({ userId, pairId: pair.id }),
    storage,
    read: (signal) => orNetworkFailure(remote.read(signal)),
    upload: (action) => orNetworkFailure(remote.uploadAction(action)),
    async send(id, action) {
      story.push(`sends ${JSON.stringify(action)}`);
      const state = await orNetworkFailure(remote.send(id, action));
      story.push(`has its answer to ${JSON.stringify(action)}`);
      return state;
    },
    id: () => crypto.randomUUID(),
    base: (state) => {
      phone.confirmed = state;
    },
    changed: (items, status) => {
      phone.items = items;
      phone.status = status;
    },
  });
  phone.confirmed = await remote.restore(seed);
  await queue.start();
  const unsubscribe = remote.subscribe(
    () => void queue.flush(),
    () => queue.recover(),
  );
  return phone;
}

export type Phone = Awaited<ReturnType<typeof startPhone>>;
