import type { AccountSnapshot } from '@/domain/records/account';
import { type DeviceStorage, readable } from '@/platform/storage/storageTypes';
import { chatCacheKey } from '@/store/dialogue/chatHistoryCache';
import { emptyState } from '@/store/emptyState';

/**
 * The last snapshot of each user stays on the device, so that the application opens with it and needs no
 * network, and asks only for what has changed since.
 *
 * Each section of the pair's state has a key of its own. An old pair has megabytes, and a message changes little of
 * them. A snapshot that was stored with another `VERSION` isn't read.
 */
const VERSION = 3;

export const snapshotKey = (userId: string) => `brenta-cloud-cache:${userId}`;

/** Removes the stored accounts and dialogues of all users of this device. The server sends them again. */
export async function removeCopies(storage: Pick<DeviceStorage, 'keys' | 'removeItems'>): Promise<void> {
  const isCopy = (key: string) => key.startsWith(snapshotKey('')) || key.startsWith(chatCacheKey(''));
  await storage.removeItems(readable(await storage.keys()).filter(isCopy));
}

const sectionKey = ({ profile, pair }: AccountSnapshot, name: string) =>
  `${snapshotKey(profile.id)}:${pair?.id ?? 'alone'}:${name}`;

/** The media addresses are stored apart, like a section of the state: after years there are many thousands of them. */
const ADDRESSES = 'mediaUrls';

/** The JSON text of each section (memoized). Most sections are still the same objects as at the last read or write. */
const sectionTexts = new WeakMap<object, string>();

function sectionText(section: object): string {
  const text = sectionTexts.get(section) ?? JSON.stringify(section);
  sectionTexts.set(section, text);
  return text;
}

/** What the device keeps of a snapshot, by key. */
export function snapshotTexts(snapshot: AccountSnapshot): Map<string, string> {
  const { state = {}, mediaUrls = {}, ...account } = snapshot;
  const texts = new Map([[sectionKey(snapshot, ADDRESSES), sectionText(mediaUrls)]]);
  const sections: string[] = [];
  const values: Record<string, unknown> = {};
  for (const [name, value] of Object.entries(state)) {
    if (value && typeof value === 'object') {
      sections.push(name);
      texts.set(sectionKey(snapshot, name), sectionText(value));
    } else values[name] = value;
  }
  const entry = {
    version: VERSION,
    snapshot: account,
    ...(snapshot.state && { values, sections }),
  };
  return texts.set(snapshotKey(snapshot.profile.id), JSON.stringify(entry));
}

export type StoredSnapshot = {
  /** Missing when a part of it can't be read. */
  snapshot?: AccountSnapshot;
  texts: Map<string, string>;
};

export async function storedSnapshot(
  storage: Pick<DeviceStorage, 'getItem' | 'getItems'>,
  userId: string,
): Promise<StoredSnapshot> {
  const texts = new Map<string, string>();
  try {
    const key = snapshotKey(userId);
    const text = readable(await storage.getItem(key));
    if (!text) return { texts };
    texts.set(key, text);
    const { version, snapshot, values, sections = [] } = JSON.parse(text);
    if (version !== VERSION || snapshot.profile.id !== userId) return { texts };
    const keys = [...sections, ADDRESSES].map((name) => sectionKey(snapshot, name));
    for (const [found, section] of await storage.getItems(keys)) texts.set(found, readable(section));
    const read = (name: string) => {
      const section = texts.get(sectionKey(snapshot, name)) ?? '';
      const value = JSON.parse(section);
      sectionTexts.set(value, section);
      return value;
    };
    // The copy may be from before an update of the application that has brought more fields.
    if (values) snapshot.state = { ...emptyState, ...values };
    for (const name of sections) snapshot.state[name] = read(name);
    snapshot.mediaUrls = read(ADDRESSES);
    return hasItsState(snapshot) ? { texts, snapshot } : { texts };
  } catch {
    return { texts };
  }
}

function hasItsState({ pair, state }: AccountSnapshot): boolean {
  if (!pair) return true;
  return (pair.role === 'me' || pair.role === 'partner') && state?.activePerson === pair.role;
}

/** Whether the cache would be the same after writing the next snapshot. */
export function sameCachedSnapshot(previous: AccountSnapshot | undefined, next: AccountSnapshot): boolean {
  const fields = ['state', 'profile', 'pair', 'invitation', 'revision', 'stateTag', 'catalogue'] as const;
  return previous !== undefined && fields.every((field) => previous[field] === next[field]);
}
