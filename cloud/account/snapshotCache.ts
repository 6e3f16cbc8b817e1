import type { AccountSnapshot } from '@/cloud/client/accountSnapshot';
import { isRemoteMedia, referencesIn } from '@/cloud/media/references';
import { remembered } from '@/domain/base/remembered';

/**
 * The last snapshot of each user stays on the device, so that the application opens with it and needs no
 * network. Addresses of media end at some time and aren't kept: references start without one.
 */
const VERSION = 2;

export const snapshotKey = (userId: string) => `brenta-cloud-cache:${userId}`;

export function serializeSnapshot(snapshot: AccountSnapshot): string {
  const mediaRefs = Object.keys(snapshot.mediaUrls ?? {});
  const { state, ...account } = { ...snapshot, mediaUrls: {} };
  const text = JSON.stringify({ version: VERSION, mediaRefs, snapshot: account });
  if (!state) return text;
  return `${text.slice(0, -'}}'.length)},"state":${stateText(state)}}}`;
}

/** An old pair's state has megabytes, and most sections are the very ones that were written last time. */
const sectionText = remembered((section: object) => JSON.stringify(section));

function stateText(state: object): string {
  // Not by `join`, which would copy all of it once more.
  let fields = '';
  for (const [name, value] of Object.entries(state)) {
    const text = value && typeof value === 'object' ? sectionText(value) : JSON.stringify(value);
    if (text !== undefined) fields += `${fields && ','}${JSON.stringify(name)}:${text}`;
  }
  return `{${fields}}`;
}

/** What was stored for this user, if it is whole. */
export function cachedSnapshot(raw: string | null | undefined, userId: string): AccountSnapshot | undefined {
  try {
    const { version, mediaRefs, snapshot } = JSON.parse(raw ?? 'null');
    if (version !== VERSION || snapshot.profile.id !== userId || !hasItsState(snapshot)) return undefined;
    const references: unknown[] = Array.isArray(mediaRefs) ? mediaRefs : referencesOf(snapshot);
    const mediaUrls = Object.fromEntries(
      references.filter(isRemoteMedia).map((reference) => [reference, '']),
    );
    return { ...snapshot, mediaUrls };
  } catch {
    return undefined;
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
