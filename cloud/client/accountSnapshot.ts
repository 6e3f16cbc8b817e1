import { serverNow } from '@/domain/base/clocks';
import { currentCatalogueUpdate, installCatalogueUpdate } from '@/domain/catalogue/catalogueUpdate';
import { invitationNeverExpires, validInvitationCode } from '@/domain/pair/invitationCode';
import type { AccountPair, AccountSnapshot, Invitation, Revision } from '@/domain/records/account';
import type { PairState } from '@/domain/records/pairState';

export type SnapshotOffer = {
  incoming: AccountSnapshot;
  userId: string | null | undefined;
  /** The highest `pair_scope_version` seen for this user. It rises whenever they get into another pair. */
  knownScope: number;
  shown?: AccountSnapshot;
  now?: number;
};

/**
 * Checks every new snapshot, whether from the server or from the device. Gives the snapshot to show, which is `shown`
 * itself when nothing has changed, or undefined when the new one is of another user or out of date.
 */
export function acceptedSnapshot(offer: SnapshotOffer): AccountSnapshot | undefined {
  const { incoming, userId, knownScope, shown, now = serverNow() } = offer;
  if (incoming.profile.id !== userId) return undefined;
  if (asNumber(incoming.profile.pair_scope_version ?? 0) < knownScope) return undefined;
  // The catalogue of activities has a version of its own. So it is taken over even if the snapshot is refused below.
  installCatalogueUpdate(incoming.catalogue);
  const candidate = stableSnapshot(shown, { ...incoming, catalogue: currentCatalogueUpdate() }, now);
  if (shown && candidate && sameAccount(shown, candidate) && isOlder(incoming, shown)) return undefined;
  return candidate;
}

/**
 * The incoming snapshot with the very objects of the previous one wherever nothing has changed, so that `===` finds the
 * changes. Gives the previous one itself when nothing has changed at all.
 */
export function stableSnapshot(
  previous: AccountSnapshot | undefined,
  incoming: AccountSnapshot,
  now = serverNow(),
): AccountSnapshot | undefined {
  const known = previous && sameAccount(previous, incoming) ? previous : undefined;
  const { notModified, ...offered } = incoming;
  const whole: AccountSnapshot = {
    ...offered,
    state: known ? keptState(known, incoming) : incoming.state,
    mediaUrls: incoming.mediaUrls ?? known?.mediaUrls,
  };
  const merged = mergeInvitationSnapshot(known, whole, now);
  if (!merged || !known) return merged;

  const stable: AccountSnapshot = {
    ...merged,
    profile: kept(known.profile, merged.profile),
    pair: kept(known.pair, merged.pair),
    invitation: kept(known.invitation, merged.invitation),
    mediaUrls: kept(known.mediaUrls, merged.mediaUrls),
    catalogue: kept(known.catalogue, merged.catalogue ?? known.catalogue),
  };
  const fields = Object.keys({ ...known, ...stable }) as (keyof AccountSnapshot)[];
  return fields.every((field) => known[field] === stable[field]) ? known : stable;
}

/**
 * The incoming snapshot, with its invitation only if that can still be accepted. If `previous` is a newer snapshot of
 * the same pair, only the invitation is taken over. Undefined if there is nothing to take over.
 */
export function mergeInvitationSnapshot(
  previous: AccountSnapshot | undefined,
  incoming: AccountSnapshot,
  now = serverNow(),
): AccountSnapshot | undefined {
  const samePair =
    previous?.pair && previous.profile.id === incoming.profile.id && previous.pair.id === incoming.pair?.id;
  const says = incoming.invitation !== undefined;
  const offered = says || !samePair ? incoming.invitation : previous.invitation;
  const invitation = currentInvitation(offered, incoming.pair, now);
  if (!samePair || !isOlder(incoming, previous)) return { ...incoming, invitation };
  return says ? { ...previous, invitation } : undefined;
}

export function sameAccount(a: AccountSnapshot, b: AccountSnapshot): boolean {
  return a.profile.id === b.profile.id && a.pair?.id === b.pair?.id && a.pair?.role === b.pair?.role;
}

/** A missing revision is neither older nor newer. */
export function isOlder(a: Pick<AccountSnapshot, 'revision'>, b: Pick<AccountSnapshot, 'revision'>): boolean {
  return asNumber(a.revision) < asNumber(b.revision);
}

function asNumber(revision: Revision | null | undefined): number {
  return revision === null || revision === '' ? Number.NaN : Number(revision);
}

/**
 * The incoming state, with the objects of the known one for all sections that have the same tag, and so the same
 * content.
 */
function keptState(known: AccountSnapshot, incoming: AccountSnapshot): PairState | undefined {
  const { state, sectionTags, notModified } = incoming;
  if (!state || !known.state) return state ?? (notModified ? known.state : undefined);
  const same = Object.entries(known.state).filter(
    ([name, section]) =>
      section !== state[name as keyof PairState] &&
      sectionTags?.[name] !== undefined &&
      sectionTags[name] === known.sectionTags?.[name],
  );
  return same.length > 0 ? { ...state, ...Object.fromEntries(same) } : state;
}

function kept<Part>(previous: Part, next: Part): Part {
  return previous === next || JSON.stringify(previous) === JSON.stringify(next) ? previous : next;
}

/** The invitation, as long as somebody could still accept it. */
export function currentInvitation<Found extends Invitation>(
  invitation: Found | null | undefined,
  pair: AccountPair | null | undefined,
  now = serverNow(),
): Found | undefined {
  if (!invitation || !pair || pair.connected || invitation.pair_id !== pair.id) return undefined;
  if (!validInvitationCode(invitation.code)) return undefined;
  const { expires_at: end } = invitation;
  return end === invitationNeverExpires || Date.parse(end) > now ? invitation : undefined;
}
