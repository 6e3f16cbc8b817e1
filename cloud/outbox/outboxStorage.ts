import { serverNow } from '@/domain/base/clocks';
import { type DeviceStorage, UNREADABLE } from '@/platform/storage/storageTypes';
import { syncDependsOn } from '@/store/resources';
import type { OutboxItem } from './outboxItems';

export type OutboxStorage = Pick<
  DeviceStorage,
  'getItem' | 'getItems' | 'setItem' | 'setItems' | 'removeItem' | 'keys'
>;

type Stored = {
  /** In their order. */
  items: OutboxItem[];
  /** There may be more, which can't be read right now. */
  unread: boolean;
  /** There is more that was given up, at this start or an earlier one. */
  givenUp: boolean;
  /** Something is no item. It is left on the device and ignored. */
  damaged: boolean;
};

const prefixOf = (key: string) => `${key}:item:`;

/**
 * The queue as it is kept on the device. Each item has an entry of its own, so that neither another window of the
 * browser nor a damaged one can take the others along. An entry goes only when somebody says that its item is settled.
 *
 * @param key under which earlier versions had the whole queue as one list
 */
export function outboxStorage(storage: OutboxStorage, key: string) {
  const prefix = prefixOf(key);
  /** Stands beside an entry that nobody waits for any more. */
  const markOf = (name: string) => `${key}:given-up:${name}`;
  /** Names of the entries that couldn't be read last time. */
  let unreadable: string[] = [];
  /** By id, the text that the device has, as far as this window knows. */
  const written = new Map<string, string>();
  const nameOf = ({ id }: OutboxItem) => prefix + id;

  /** Gives the items of an earlier version entries of their own. Tells whether something was no item. */
  async function carryOver(text: string): Promise<boolean> {
    const list = parsed(text);
    const items = Array.isArray(list) ? list.filter(isItem) : [];
    const damaged = !Array.isArray(list) || items.length < list.length;
    const entries = new Map(items.map((item, place) => [nameOf(item), JSON.stringify({ ...item, place })]));
    if (damaged) entries.set(`${key}:unreadable-${serverNow()}`, text);
    try {
      await storage.setItems(entries);
      await storage.removeItem(key);
    } catch {
      // No room for both. The list stays for the next start: by then this device may have lost what it keeps in memory.
      await Promise.all([...entries].map(([name, value]) => storage.setItem(name, value)));
    }
    return damaged;
  }

  return {
    /** @param again what was given up, too: that takes a while */
    async read(again = false): Promise<Stored> {
      // At once: every start waits for it.
      const [list, found] = await Promise.all([storage.getItem(key), storage.keys()]);
      const isList = typeof list === 'string' && list !== '';
      let damaged = isList && (await carryOver(list));
      let unread = list === UNREADABLE;
      const keys = isList ? await storage.keys() : found;
      if (keys === UNREADABLE) return { items: [], unread: true, givenUp: false, damaged };
      const names = keys.filter((name) => name.startsWith(prefix));
      const mark = markOf('');
      const givenUp = new Set(keys.flatMap((each) => (each.startsWith(mark) ? each.slice(mark.length) : [])));
      const texts = await storage.getItems(again ? names : names.filter((name) => !givenUp.has(name)));
      unreadable = names.filter((name) => texts.get(name) === UNREADABLE);
      unread ||= unreadable.some((name) => !givenUp.has(name));
      for (const name of givenUp) {
        if (names.includes(name) && typeof texts.get(name) !== 'string') continue;
        givenUp.delete(name);
        void storage.removeItem(markOf(name));
      }
      const items: OutboxItem[] = [];
      for (const text of texts.values()) {
        if (text === UNREADABLE) continue;
        const item = parsed(text);
        if (!isItem(item)) damaged = true;
        else {
          written.set(item.id, text);
          items.push({ ...item, localSaved: true });
        }
      }
      items.sort((a, b) => (a.place ?? 0) - (b.place ?? 0));
      return { items, unread, givenUp: givenUp.size > 0, damaged };
    },

    /** Nobody waits any more for what couldn't be read last time, also after the next start. */
    giveUp(): void {
      for (const name of unreadable) void storage.setItem(markOf(name), '');
    },

    /**
     * Takes items as they are now. Ends when the device has what is new, and tells whether that was anything.
     *
     * @param queue all that waits, in its order
     */
    async write(items: readonly OutboxItem[], queue = items): Promise<boolean> {
      const changes: Promise<void>[] = [];
      for (const item of items) {
        const text = itemText(item);
        if (written.get(item.id) === text) continue;
        written.set(item.id, text);
        // Another window would send it before them.
        const earlier = queue.slice(0, queue.indexOf(item));
        const after = earlier.filter(({ action }) => syncDependsOn(action, item.action)).map(nameOf);
        changes.push(storage.setItem(nameOf(item), text, after));
      }
      await Promise.all(changes);
      for (const item of items) item.localSaved = true;
      return changes.length > 0;
    },

    /**
     * These are settled, here or in another window.
     *
     * @param into the key of another queue, to which they have moved
     */
    remove(ids: readonly string[], into?: string): void {
      for (const id of ids) {
        written.delete(id);
        void storage.removeItem(prefix + id, into === undefined ? [] : [prefixOf(into) + id]);
      }
    },

    /** Puts items aside, where nothing sends them any more. */
    archive(items: readonly OutboxItem[]): void {
      for (const item of items) void storage.setItem(`${key}:cancelled:${item.id}`, itemText(item));
    },
  };
}

function parsed(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

function isItem(value: unknown): value is OutboxItem {
  const { id, action } = (value ?? {}) as Partial<OutboxItem>;
  return typeof id === 'string' && typeof action?.type === 'string';
}

/** Every write looks at the whole queue, of which mostly one item is new: the others are not made to text again. */
const texts = new WeakMap<OutboxItem, { of: OutboxItem; text: string }>();

function itemText(item: OutboxItem): string {
  const known = texts.get(item);
  if (known && sameToStore(known.of, item)) return known.text;
  const { localSaved: _saved, ...stored } = item;
  const text = JSON.stringify(stored);
  texts.set(item, { of: stored, text });
  return text;
}

/** In characters, as it travels. */
export const weightOf = (item: OutboxItem): number => itemText(item).length;

const sameToStore = (a: OutboxItem, b: OutboxItem) =>
  a.action === b.action &&
  a.error === b.error &&
  a.tried === b.tried &&
  a.playedIn === b.playedIn &&
  a.uploadVersion === b.uploadVersion &&
  a.noteRecoveryVersion === b.noteRecoveryVersion;
