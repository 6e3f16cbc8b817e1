import { createTurnsByKey } from '@/domain/base/turns';
import type { DeviceStorage, KeyValueStore } from '@/platform/storageTypes';
import type { OutboxItem } from './outboxItems';

export type OutboxStorage = Pick<KeyValueStore, 'getItem' | 'setItem'>;

/** A queue that was just stopped may still be writing when the next one starts to read. */
const inTurn = createTurnsByKey();

/** Ends once nothing is being written to the outbox any more. To be awaited before its key is removed. */
export function outboxWritten(key: string): Promise<void> {
  return inTurn(key, async () => {});
}

/** The queue as it is kept on the device: one JSON text, which moves through its states in their order. */
export function outboxStorage(storage: OutboxStorage, key: string) {
  let written: string | undefined;

  return {
    async read(): Promise<OutboxItem[]> {
      await outboxWritten(key);
      const text = (await storage.getItem(key)) || '[]';
      const items = itemsIn(text);
      written = text;
      for (const item of items) item.localSaved = true;
      return items;
    },

    async write(items: readonly OutboxItem[]): Promise<void> {
      // As they are now. Putting them together can wait until whoever has just acted sees it on the screen.
      const parts = items.map(itemText);
      try {
        await inTurn(key, async () => {
          const text = joined(parts);
          if (text === written) return;
          // After a failure nobody knows what is there.
          written = undefined;
          await storage.setItem(key, text);
          written = text;
        });
      } catch {
        throw new Error('OUTBOX_WRITE_FAILED');
      }
      for (const item of items) item.localSaved = true;
    },

    /** Puts items aside, where nothing sends them any more. */
    archive(items: readonly OutboxItem[]): Promise<void> {
      return inTurn(key, async () => {
        const archiveKey = `${key}:cancelled`;
        const archived = readArchive(await storage.getItem(archiveKey));
        const known = new Set(archived.map(({ id }) => id));
        const added = items.filter(({ id }) => !known.has(id));
        await storage.setItem(archiveKey, joined([...archived, ...added].map(itemText)));
      });
    },
  };
}

/**
 * Moves the outboxes of a user that can't be read to other keys, where they are kept and nobody looks. The next
 * queue then begins anew.
 */
export async function setUnreadableAside(storage: DeviceStorage, userId: string): Promise<void> {
  const ofPair = new RegExp(`^brenta-outbox:${userId}:[^:]+$`);
  for (const key of (await storage.keys()).filter((each) => ofPair.test(each))) {
    await inTurn(key, async () => {
      const text = await storage.getItem(key);
      if (!text || isReadable(text)) return;
      await storage.setItem(`${key}:unreadable-${Date.now()}`, text);
      await storage.removeItem(key);
    });
  }
}

function isReadable(text: string): boolean {
  try {
    itemsIn(text);
    return true;
  } catch {
    return false;
  }
}

function itemsIn(text: string): OutboxItem[] {
  const items: unknown = JSON.parse(text);
  if (!Array.isArray(items) || !items.every(isItem)) throw new Error('OUTBOX_UNREADABLE');
  return items;
}

function isItem(value: unknown): value is OutboxItem {
  const { id, action } = (value ?? {}) as Partial<OutboxItem>;
  return typeof id === 'string' && typeof action?.type === 'string';
}

/** Nobody reads the archive, so a broken one must not stop the queue. */
function readArchive(text: string | null | undefined): OutboxItem[] {
  try {
    const items: unknown = JSON.parse(text || '[]');
    return Array.isArray(items) ? items.filter(isItem) : [];
  } catch {
    return [];
  }
}

/** Every write holds the whole queue, of which mostly one item is new: the others are not made to text again. */
const texts = new WeakMap<OutboxItem, { of: OutboxItem; text: string }>();

const joined = (parts: readonly string[]) => `[${parts.join()}]`;

function itemText(item: OutboxItem): string {
  const known = texts.get(item);
  if (known && sameToStore(known.of, item)) return known.text;
  const { localSaved: _saved, ...stored } = item;
  const text = JSON.stringify(stored);
  texts.set(item, { of: stored, text });
  return text;
}

function sameToStore(a: OutboxItem, b: OutboxItem): boolean {
  return (
    a.action === b.action &&
    a.error === b.error &&
    a.uploadVersion === b.uploadVersion &&
    a.noteRecoveryVersion === b.noteRecoveryVersion
  );
}
