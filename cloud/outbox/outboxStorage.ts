import { serverNow } from '@/domain/base/clocks';
import { type DeviceStorage, UNREADABLE } from '@/platform/storage/storageTypes';
import { syncDependsOn } from '@/store/resources';
import { inOrder, type OutboxItem } from './outboxItems';

export type OutboxStorage = Pick<DeviceStorage, 'getItem' | 'getItems' | 'setItem' | 'removeItem' | 'keys'>;

type Stored = {
  /** In the order in which the person has done them. */
  items: OutboxItem[];
  /** There may be more items, which can't be read right now. */
  partial: boolean;
  /** Some entries couldn't be read for so long that nothing waits for them any more: see `giveUp`. */
  givenUp: boolean;
  /** An entry was read, but holds no item. It is left on the device and ignored. */
  damaged: boolean;
};

const prefixOf = (key: string) => `${key}:item:`;

/**
 * The outbox as it is stored on the device. Each item has an entry of its own. So windows of one browser don't
 * overwrite each other's items, and with a damaged entry only one item is lost. An entry is removed only by `remove`.
 *
 * @param key begins the keys of all entries. Under the key itself, earlier versions have stored all items as one list
 */
export function outboxStorage(storage: OutboxStorage, key: string) {
  const prefix = prefixOf(key);
  /** The name of an item's entry: the key under which the device has it. */
  const nameOf = ({ id }: OutboxItem) => prefix + id;
  /** The key of the mark for an entry that was given up, see `giveUp`. */
  const markOf = (name: string) => `${key}:given-up:${name}`;
  /** Names of the entries that couldn't be read last time. */
  let unreadable: string[] = [];
  /** By the id of an item, the text that the device has for it, as far as this window knows. */
  const written = new Map<string, string>();

  /** Turns the list that an earlier version has stored into an entry for each item. Answers whether it was damaged. */
  async function carryOver(text: string): Promise<boolean> {
    const list = parsed(text);
    const items = Array.isArray(list) ? list.filter(isItem) : [];
    const damaged = !Array.isArray(list) || items.length < list.length;
    const entries = new Map(items.map((item, place) => [nameOf(item), JSON.stringify({ ...item, place })]));
    if (damaged) entries.set(`${key}:unreadable-${serverNow()}`, text);
    // The device keeps the list until it has all entries.
    await Promise.all([...entries].map(([name, value]) => storage.setItem(name, value)));
    await storage.removeItem(key, [...entries.keys()]);
    return damaged;
  }

  return {
    /** @param again whether to try also the entries that were given up, which takes a while */
    async read(again = false): Promise<Stored> {
      // Both at the same time, since every start waits for them.
      const [list, found] = await Promise.all([storage.getItem(key), storage.keys()]);
      const isList = typeof list === 'string' && list !== '';
      let damaged = isList && (await carryOver(list));
      let partial = list === UNREADABLE;
      const keys = isList ? await storage.keys() : found;
      if (keys === UNREADABLE) return { items: [], partial: true, givenUp: false, damaged };
      const names = keys.filter((name) => name.startsWith(prefix));
      const mark = markOf('');
      const givenUp = new Set(keys.flatMap((each) => (each.startsWith(mark) ? each.slice(mark.length) : [])));
      const texts = await storage.getItems(again ? names : names.filter((name) => !givenUp.has(name)));
      unreadable = names.filter((name) => texts.get(name) === UNREADABLE);
      partial ||= unreadable.some((name) => !givenUp.has(name));
      // An entry that could be read after all, or is gone, loses its mark.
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
      return { items: inOrder(items), partial, givenUp: givenUp.size > 0, damaged };
    },

    /**
     * Marks the entries that couldn't be read last time. The other items don't wait for them any more, also after the
     * next start.
     */
    giveUp(): void {
      for (const name of unreadable) void storage.setItem(markOf(name), '');
    },

    /**
     * Stores those of the items that have changed. Resolves when the device has them, and answers whether there were
     * any.
     *
     * @param queue all items of the outbox, in their order
     */
    async write(items: readonly OutboxItem[], queue = items): Promise<boolean> {
      const changes: Promise<void>[] = [];
      for (const item of items) {
        const text = itemText(item);
        if (written.get(item.id) === text) continue;
        written.set(item.id, text);
        // The device never keeps an item without the earlier ones for which it has to wait. Otherwise another window or
        // the next start would send it without them.
        const earlier = queue.slice(0, queue.indexOf(item));
        const after = earlier.filter(({ action }) => syncDependsOn(action, item.action)).map(nameOf);
        changes.push(storage.setItem(nameOf(item), text, after));
      }
      await Promise.all(changes);
      for (const item of items) item.localSaved = true;
      return changes.length > 0;
    },

    /**
     * Removes items: they were sent or given up, or `shell/begunAlone.ts` has moved them to the outbox of another pair.
     *
     * @param into the key of that other outbox. The entries stay here until the device has them there
     */
    remove(ids: readonly string[], into?: string): void {
      for (const id of ids) {
        written.delete(id);
        void storage.removeItem(prefix + id, into === undefined ? [] : [prefixOf(into) + id]);
      }
    },

    /**
     * Stores copies of items that won't be sent as they are. Nothing in the application reads them: they are there in
     * case somebody has to look for lost words on the device. They go when the user leaves the pair.
     */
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

/**
 * The text that was last made of each item, and the item as it was at that time. So when the whole outbox is stored,
 * only the changed items are turned into text.
 */
const itemTexts = new WeakMap<OutboxItem, { of: OutboxItem; text: string }>();

function itemText(item: OutboxItem): string {
  const known = itemTexts.get(item);
  if (known && sameToStore(known.of, item)) return known.text;
  const { localSaved: _saved, ...stored } = item;
  const text = JSON.stringify(stored);
  itemTexts.set(item, { of: stored, text });
  return text;
}

/** In characters. The outbox sends heavy items after the others. */
export const weightOf = (item: OutboxItem): number => itemText(item).length;

/** Compares all fields that the device stores. A change of a field that is missing here wouldn't be stored. */
const sameToStore = (a: OutboxItem, b: OutboxItem) =>
  a.action === b.action &&
  a.place === b.place &&
  a.error === b.error &&
  a.insteadOf === b.insteadOf &&
  a.tried === b.tried &&
  a.playedIn === b.playedIn &&
  a.uploadVersion === b.uploadVersion &&
  a.noteRecoveryVersion === b.noteRecoveryVersion;
