import { createSyncQueue, type SyncQueueConfig } from '@/cloud/outbox/outbox';
import type { OutboxItem, SyncStatus } from '@/cloud/outbox/outboxItems';
import { type OutboxStorage, outboxStorage } from '@/cloud/outbox/outboxStorage';
import { lastingStorage } from '@/platform/storage/lastingStorage';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import type { StoreAction } from '@/store/actions';

export const message = (id: string, fields = {}): StoreAction => ({
  type: 'MESSAGE',
  message: { id, from: 'me', text: id, time: '12:00', ...fields },
});
export const react = (id: string): StoreAction => ({ type: 'MESSAGE_REACT', id, emoji: '❤️' });
export const remove = (id: string): StoreAction => ({ type: 'MESSAGE_DELETE', id });

/** A short name for an action: what it is about. */
export const nameOf = (action: StoreAction): string => {
  const { id, message: sent, actions } = action as { id?: string; message?: { id: string }; actions?: [] };
  return actions ? `${actions.length} moves` : (sent?.id ?? `${action.type} ${id ?? ''}`.trim());
};

type Answer = (name: string) => unknown;

/**
 * An outbox on a device whose disk and server do as they are told. What the server is asked stands in `asked`;
 * its state is the list of what it has taken.
 */
export function outbox(stored: unknown = [], changes: Partial<SyncQueueConfig<string[]>> = {}) {
  const text = typeof stored === 'string' ? stored : JSON.stringify(stored);
  const memory = memoryStorage(text ? { queue: text } : {});
  let ids = 0;
  const told = {
    asked: [] as string[],
    reported: [] as string[],
    confirmed: [] as string[],
    items: [] as OutboxItem[],
    status: { phase: 'ready', pending: 0 } as SyncStatus,
    taken: new Map<string, string>(),
    /** Throws what the server refuses; may wait. */
    answer: (() => {}) as Answer,
    diskFull: false,
    stored: () => storedItems(memory),
    disk: memory,
  };
  const whileRoom =
    <Given extends unknown[]>(write: (...given: Given) => Promise<void>) =>
    async (...given: Given) => {
      if (told.diskFull) throw new Error('full');
      await write(...given);
    };
  const ask = async (name: string) => {
    told.asked.push(name);
    await told.answer(name);
  };
  const queue = createSyncQueue<string[]>({
    key: 'queue',
    storage: lastingStorage({
      ...memory,
      setItem: whileRoom(memory.setItem),
      setItems: whileRoom(memory.setItems),
      removeItem: whileRoom(memory.removeItem),
    }),
    read: async () => {
      await ask('read');
      return [...told.taken.values()];
    },
    upload: async (action) => action,
    send: async (id, action) => {
      await ask(nameOf(action));
      if (!told.taken.has(id)) told.taken.set(id, nameOf(action));
      return [...told.taken.values()];
    },
    id: () => `id-${++ids}`,
    base: (confirmed) => {
      told.confirmed = confirmed;
    },
    changed: (items, status) => {
      told.items = items;
      told.status = status;
    },
    report: (code) => told.reported.push(code),
    ...changes,
  });
  return Object.assign(told, { queue });
}

/** What the next queue would begin with. */
export const storedItems = async (disk: OutboxStorage) => (await outboxStorage(disk, 'queue').read()).items;

export const refusal = (code: string) => () => {
  throw new Error(code);
};

/** A promise that somebody else ends. */
export function gate() {
  let open = () => {};
  const opened = new Promise<void>((resolve) => {
    open = resolve;
  });
  return { open, opened };
}

/** Lets everything happen that needs no clock. */
export const settled = () => jest.advanceTimersByTimeAsync(0);
