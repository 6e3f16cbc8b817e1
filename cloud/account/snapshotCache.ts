import { isRemoteMedia, referencesIn } from '@/domain/base/remoteMedia';
import type { AccountSnapshot } from '@/domain/records/account';
import { type DeviceStorage, readable } from '@/platform/storageTypes';
import { chatCacheKey } from '@/store/dialogue/chatHistoryCache';
import { emptyState } from '@/store/emptyState';

/**
 * The last snapshot of each user stays on the device, so that the application opens with it and needs no
 * network, and asks only for what has changed since.
 *
 * Each section of the pair's state has a key of its own. An old pair has megabytes, and a message changes little of
 * them.
 */
const VERSION = 3;
/** The version that kept everything in one entry. */
const WHOLE = 2;

export const snapshotKey = (userId: string) => `brenta-cloud-cache:${userId}`;

/** Removes what the device has copied from the server, of everybody. The server sends it again. */
export async function removeCopies(storage: Pick<DeviceStorage, 'keys' | 'removeItems'>): Promise<void> {
  const isCopy = (key: string) => key.startsWith(snapshotKey('')) || key.startsWith(chatCacheKey(''));
  await storage.removeItems(readable(await storage.keys()).filter(isCopy));
}

const sectionKey = ({ profile, pair }: AccountSnapshot, name: string) =>
  `${snapshotKey(profile.id)}:${pair?.id}:${name}`;

/** In an entry of its own, like a section: after years there are many thousands of addresses. */
const ADDRESSES = 'mediaUrls';

/** JSON by section (memoized): most are still the same objects as at the last read or write. */
const sectionTexts = new WeakMap<object, string>();

function sectionText(section: object): string {
  const text = sectionTexts.get(section) ?? JSON.stringify(section);
  sectionTexts.set(section, text);
  return text;
}

/** What the device keeps of a snapshot, by key. */
export function snapshotTexts(snapshot: AccountSnapshot): Map<string, string> {
  const { state = {}, mediaUrls = {}, ...account } = snapshot;
  const texts = new Map<string, string>();
  const sections: string[] = [];
  const values: Record<string, unknown> = {};
  for (const [name, value] of Object.entries(state)) {
    if (value && typeof value === 'object') {
      sections.push(name);
      texts.set(sectionKey(snapshot, name), sectionText(value));
    } else values[name] = value;
  }
  if (snapshot.state) texts.set(sectionKey(snapshot, ADDRESSES), sectionText(mediaUrls));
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

/** What is stored for this user. */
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
    const { version, mediaRefs, snapshot, values, sections } = JSON.parse(text);
    if (![VERSION, WHOLE].includes(version) || snapshot.profile.id !== userId) return { texts };
    if (sections) {
      const keys: string[] = [...sections, ADDRESSES].map((name: string) => sectionKey(snapshot, name));
      for (const [found, section] of await storage.getItems(keys)) texts.set(found, readable(section));
      snapshot.state = values;
      for (const [place, name] of sections.entries()) {
        const section = texts.get(keys[place] ?? '') ?? '';
        snapshot.state[name] = JSON.parse(section);
        sectionTexts.set(snapshot.state[name], section);
      }
    }
    if (!hasItsState(snapshot)) return { texts };
    // It may be from before an update that has brought more fields.
    if (snapshot.state) snapshot.state = { ...emptyState, ...snapshot.state };
    const addresses = texts.get(sectionKey(snapshot, ADDRESSES));
    if (addresses) {
      const mediaUrls = JSON.parse(addresses);
      sectionTexts.set(mediaUrls, addresses);
      return { texts, snapshot: { ...snapshot, mediaUrls } };
    }
    // Earlier versions have kept only the references, and the server has to send the addresses again.
    const references: unknown[] = Array.isArray(mediaRefs) ? mediaRefs : referencesOf(snapshot);
    const mediaUrls = Object.fromEntries(
      references.filter(isRemoteMedia).map((reference) => [reference, '']),
    );
    return { texts, snapshot: { ...snapshot, mediaTag: undefined, mediaUrls } };
  } catch {
    return { texts };
  }
}

function hasItsState({ pair, state }: AccountSnapshot): boolean {
  if (!pair) return true;
  return (pair.role === 'me' || pair.role === 'partner') && state?.activePerson === pair.role;
}

function referencesOf({ state, profile, pair }: AccountSnapshot): string[] {
  return referencesIn(JSON.stringify([state, profile.avatar, pair?.partner?.avatar]));
}

/** Whether the cache would be the same after writing the next snapshot. */
export function sameCachedSnapshot(previous: AccountSnapshot | undefined, next: AccountSnapshot): boolean {
  const fields = ['state', 'profile', 'pair', 'invitation', 'revision', 'stateTag', 'catalogue'] as const;
  return previous !== undefined && fields.every((field) => previous[field] === next[field]);
}
