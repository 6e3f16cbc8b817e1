import { sameAccount } from '@/cloud/client/accountSnapshot';
import { changedSection } from '@/domain/base/sectionChange';
import type { AccountSnapshot } from '@/domain/records/account';
import type { PairState } from '@/domain/records/pairState';
import type { PairReply } from '@/store/functionContract';

/** The last reply that was accepted, with its whole state. */
export type SnapshotBase = { snapshot: AccountSnapshot; tags: Record<string, string> };

/**
 * Makes a snapshot with the whole state out of a reply. The server sends only the fields that have changed, or what has
 * changed within them, and names the version of all others by a tag. If the device has another version, this fails.
 */
export function restoreSections(reply: PairReply, base?: SnapshotBase): AccountSnapshot {
  const { sections, sectionChanges = {}, moreMediaUrls, ...snapshot } = reply;
  const known = base && sameAccount(base.snapshot, reply) ? base : undefined;
  if (known && !('mediaUrls' in reply)) {
    const { mediaUrls } = known.snapshot;
    snapshot.mediaUrls = withAddresses(mediaUrls, moreMediaUrls);
    snapshot.mediaTag ??= known.snapshot.mediaTag;
  }
  if (known && reply.notModified) {
    snapshot.sectionTags ??= known.tags;
    snapshot.state = known.snapshot.state;
  }
  if (!sections) return snapshot;

  const state: Record<string, unknown> = { ...sections };
  for (const [name, tag] of Object.entries(reply.sectionTags ?? {})) {
    if (Object.hasOwn(sections, name)) continue;
    const kept = known?.snapshot.state;
    const change = sectionChanges[name];
    if (!kept || known.tags[name] !== (change?.from ?? tag) || !Object.hasOwn(kept, name)) {
      throw new Error('INVALID_SNAPSHOT_BASE');
    }
    const section = kept[name as keyof PairState];
    state[name] = change ? changedSection(section as object, change) : section;
  }
  return { ...snapshot, state: state as PairState };
}

type Addresses = AccountSnapshot['mediaUrls'];

/** Copies `known` only when there is a new address, since a pair has many thousands of them after some years. */
function withAddresses(known: Addresses, more: Addresses = {}): Addresses {
  const brings = Object.entries(more).some(([reference, address]) => known?.[reference] !== address);
  return brings ? { ...known, ...more } : known;
}
