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
export const isOutage = (code?: string) => code === 'CONNECTION_FAILED' || code === 'NETWORK_UNAVAILABLE';

/**
 * The first item that may go now. Whatever touches the same record as an earlier item waits for that one,
 * also when it was refused; everything else goes past it.
 */
export function nextItem(
  items: readonly OutboxItem[],
  passOver: (item: OutboxItem) => boolean,
): OutboxItem | undefined {
  const taken = new Set<string>();
  return items.find((item) => {
    const waits = [...syncResources(item.action)].some((resource) => taken.has(resource));
    for (const resource of keptFromOthers(item)) taken.add(resource);
    return !waits && !isPermanent(item.error) && !passOver(item);
  });
}

/**
 * Whether something is still on its way to the server. What was refused for good is not, nor what waits
 * behind it: nobody may be kept from leaving, joining or asking by a photo that is lost.
 */
export function hasUnsentChanges(items: readonly OutboxItem[]): boolean {
  const stuck = new Set<string>();
  return items.some((item) => {
    const waits = [...syncResources(item.action)].some((resource) => stuck.has(resource));
    if (!isPermanent(item.error) && !waits) return true;
    for (const resource of keptFromOthers(item)) stuck.add(resource);
    return false;
  });
}

/** The refused item because of which this one can't be sent: itself, or an earlier one that it follows. */
export function blockedBy(item: OutboxItem, items: readonly OutboxItem[]): OutboxItem | undefined {
  if (item.error) return item;
  const touched = syncResources(item.action);
  return items
    .slice(0, items.indexOf(item))
    .find((earlier) => earlier.error && keptFromOthers(earlier).some((resource) => touched.has(resource)));
}

/**
 * Others wait until an item has been sent. One that is never sent keeps them only from its own records: the order in
 * which consent, moods and the like were changed means nothing any more.
 */
function keptFromOthers({ action, error }: OutboxItem): string[] {
  if (!isPermanent(error)) return heldUpBy(action);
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
