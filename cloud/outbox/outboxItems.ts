import type { ActionOf, StoreAction } from '@/store/actions';
import { heldUpBy, syncResources } from '@/store/resources';

/** An action that the server has not confirmed yet. */
export type OutboxItem = {
  /** Goes with the action to the server, which takes each id once, however often it is sent. */
  id: string;
  /** Never changed in place: uploading its media gives a new one. */
  action: StoreAction;
  /** Rises from item to item: the device keeps each by itself. */
  place?: number;
  /** Why it was refused. */
  error?: string;
  /** Ids of the earlier versions whose place it has taken. The refused ones leave the device with it. */
  insteadOf?: string[];
  /** It was sent, and nobody has heard yet whether the server has it. */
  tried?: boolean;
  /** The window in which the game of these moves goes on. Nobody sends them before it has ended or that is closed. */
  playedIn?: string;
  /** These two say that an old refusal was forgiven already: see `forgiveOldRefusals`. */
  uploadVersion?: number;
  noteRecoveryVersion?: number;
  /** The device has taken it. Of this run only, and never stored itself. */
  localSaved?: boolean;
};

export type SyncPhase = 'ready' | 'sending' | 'offline' | 'blocked';

/** What the outbox tells of itself. */
export type SyncStatus = {
  phase: SyncPhase;
  pending: number;
  code?: string;
  /** Something has failed since everything was last well. */
  failed?: boolean;
  /** It is being tried again. */
  retrying?: boolean;
  /** The same, for the first time after an outage. */
  recovering?: boolean;
  /** The server's state could not be read. */
  unread?: boolean;
};

/** Sending such an action again would change nothing: it waits until the person asks for it. */
const permanentCodes = new Set([
  'STALE_ACTION',
  'INVALID_MEDIA',
  'LOCAL_MEDIA_MISSING',
  'TOO_LARGE',
  'DIALOGUE_FULL',
  'PAIR_FULL',
  'INVALID_REQUEST',
  'MEDIA_UNAVAILABLE',
  'INVALID_OPERATION',
  'ACTION_REJECTED',
]);

export const isPermanent = (code?: string) => code !== undefined && permanentCodes.has(code);

/** There is no connection, by all that is known. While an attempt looks whether it is back, nobody can say yet that it is. */
export const isOffline = ({ phase, recovering }: SyncStatus): boolean =>
  phase === 'offline' || recovering === true;

export const isOutage = (code?: string) => code === 'CONNECTION_FAILED' || code === 'NETWORK_UNAVAILABLE';

/**
 * The items in their order. Whatever touches the same record as an earlier one waits for that, also when it was refused; everything
 * else goes past it.
 */
function* inLine(items: readonly OutboxItem[]) {
  /** By what others have to wait for, the refused item that holds it up. */
  const taken = new Map<string, OutboxItem | undefined>();
  for (const item of items) {
    const before = [...syncResources(item.action)].filter((resource) => taken.has(resource));
    const refused = item.error ? item : before.map((resource) => taken.get(resource)).find(Boolean);
    const isStuck = isPermanent(refused?.error);
    yield { item, refused, isStuck, waits: before.length > 0 };
    const kept = isStuck ? keptForGood(item.action) : heldUpBy(item.action);
    for (const resource of kept) taken.set(resource, taken.get(resource) ?? refused);
  }
}

/** The first item that may go now. */
export function nextItem(
  items: readonly OutboxItem[],
  passOver: (item: OutboxItem) => boolean,
): OutboxItem | undefined {
  for (const { item, isStuck, waits } of inLine(items))
    if (!waits && !isStuck && !passOver(item)) return item;
  return undefined;
}

/**
 * Whether something is still on its way to the server. What was refused for good is not, nor what waits
 * behind it: nobody may be kept from leaving, joining or asking by a photo that is lost.
 */
export function hasUnsentChanges(items: readonly OutboxItem[]): boolean {
  for (const { isStuck } of inLine(items)) if (!isStuck) return true;
  return false;
}

/** The refused item because of which this one can't be sent: itself, or an earlier one that it follows. */
export function blockedBy(item: OutboxItem, items: readonly OutboxItem[]): OutboxItem | undefined {
  for (const each of inLine(items)) if (each.item === item) return each.refused;
  return undefined;
}

/**
 * What isn't sent until the person does something about it keeps others only from its own records: the order in which consent, moods
 * and the like were changed means nothing any more.
 */
function keptForGood(action: StoreAction): string[] {
  // What it answers or passes on is another's. Whoever deletes that mustn't find it still there on the other phone.
  if (action.type === 'MESSAGE' || action.type === 'VOICE_SEND') return [`message:${action.message?.id}`];
  // Nobody needs what was to be done to a message, as a reaction.
  if (action.type.startsWith('MESSAGE_')) return [];
  return [...syncResources(action)].filter((each) => each.includes(':') && !each.startsWith('action:'));
}

/**
 * At a start. Refusals that earlier versions have caused are forgiven once, and every time those of a server that didn't
 * know the action: it may have been updated since.
 */
export function forgiveOldRefusals(items: readonly OutboxItem[]): void {
  for (const item of items) {
    if (item.error === 'INVALID_OPERATION') delete item.error;
    if (item.error === 'INVALID_MEDIA' && (item.uploadVersion ?? 0) < 2) {
      delete item.error;
      item.uploadVersion = 2;
    }
    if (
      item.error === 'ACTION_REJECTED' &&
      (item.noteRecoveryVersion ?? 0) < 1 &&
      changesDocument(item.action)
    ) {
      delete item.error;
      item.noteRecoveryVersion = 1;
    }
  }
}

function changesDocument(action: StoreAction): boolean {
  return (
    action.type === 'NOTE_LINK_PREVIEW' ||
    (action.type === 'NOTE_SAVE' && Array.isArray(action.note?.document))
  );
}

/** Refused for good, or about a file that is gone: the phones' own words for that differ. */
export const isHopeless = (error = '') =>
  isPermanent(error) || /no such file|couldn.t be opened.*file/is.test(error);

const MOST_MOVES = 100;

/** The last item with further moves of a game on this phone, if they fit into it. */
export function withMoves(item: OutboxItem, moves: ActionOf<'LOCAL_GAME_ACTIONS'>): OutboxItem | undefined {
  const { id, place, action, error, playedIn } = item;
  if (error || action.type !== moves.type) return undefined;
  const actions = [...action.actions, ...moves.actions];
  return actions.length > MOST_MOVES ? undefined : { id, place, playedIn, action: { ...moves, actions } };
}
