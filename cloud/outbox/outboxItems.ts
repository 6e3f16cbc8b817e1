import type { ActionOf, StoreAction } from '@/store/actions';
import { BATCH_LIMIT } from '@/store/localGames';
import { heldUpBy, neededBy, ownRecords, syncResources } from '@/store/resources';

/** One entry of the outbox: an action of this device that the server has not confirmed yet. */
export type OutboxItem = {
  /** Goes with the action to the server, which takes each id once, however often it is sent. */
  id: string;
  /** Never changed in place: once its photos are uploaded, a new action with their new addresses stands here. */
  action: StoreAction;
  /** Rises from item to item. The device stores each item by itself, and they are put in order by this number. */
  place?: number;
  /** Why it was refused: a code such as "TOO_LARGE", or the phone's own message. Missing if it wasn't. */
  error?: string;
  /**
   * Ids of the items with earlier versions of the same record. This item is sent in their place. They stay on the
   * device until this one has left the outbox, since a full device may not have stored this one.
   */
  insteadOf?: string[];
  /** It has left the device, but no reply has come. So the server may have it already. */
  tried?: boolean;
  /**
   * Only on moves of a game on one phone, while they wait for further moves to be sent with them: the id of the window
   * in which the game is played. If that window is closed, another one sends them.
   */
  playedIn?: string;
  /** In these two, `forgiveOldRefusals` notes which `error` it has removed from the item, to do so only once. */
  uploadVersion?: number;
  noteRecoveryVersion?: number;
  /** The device's storage has taken the item: to disk or, if that is full, into memory. This field isn't stored. */
  localSaved?: boolean;
};

export const inOrder = (items: OutboxItem[]) => items.sort((a, b) => (a.place ?? 0) - (b.place ?? 0));

/**
 * - "ready": no flush is running, and nothing has failed
 * - "sending": a flush is running, which sends actions or only reads the server's state
 * - "offline": the last request found no connection
 * - "blocked": an action was refused, or the server's state couldn't be read
 */
export type SyncPhase = 'ready' | 'sending' | 'offline' | 'blocked';

export type SyncStatus = {
  phase: SyncPhase;
  pending: number;
  code?: string;
  /** Something has failed, and since then no flush has ended without a failure. */
  failed?: boolean;
  retrying?: boolean;
  /** Like `retrying`, but after an outage: until there is an answer, nobody knows whether the connection is back. */
  recovering?: boolean;
  /** The last flush couldn't read the server's state, and not for lack of a connection. */
  readFailed?: boolean;
};

/**
 * The errors after which another attempt would fail in the same way. So the action isn't sent again until the person
 * corrects or deletes something, or asks for another attempt.
 */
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

/**
 * Whether no further attempt can succeed: the code is permanent, or a file is gone. For a lost file, the error may be
 * the phone's own message, which phones word differently.
 */
export const isHopeless = (error = '') =>
  isPermanent(error) || /no such file|couldn.t be opened.*file/is.test(error);

/** Whether the last finished attempt found no connection. An attempt that is still running proves nothing yet. */
export const isOffline = ({ phase, recovering }: SyncStatus): boolean =>
  phase === 'offline' || recovering === true;

export const isOutage = (code?: string) => code === 'CONNECTION_FAILED' || code === 'NETWORK_UNAVAILABLE';

/**
 * Goes through the items in their order and says of each whether it can be sent.
 *
 * - `waits`: an earlier item that touches the same record has to be sent before
 * - `refused`: the refused item because of which this one can't be sent: itself, or an earlier one without which it can't
 *   go
 * - `isStuck`: that one was refused for good, so this one waits until the person does something about it
 */
function* inLine(items: readonly OutboxItem[]) {
  /** The records of the earlier items that are still to be sent, by their names in `syncResources`. */
  const awaited = new Set<string>();
  /** The records that the server lacks, since their item was refused, each with that item. */
  const lacking = new Map<string, OutboxItem>();
  for (const item of items) {
    const { action, error } = item;
    const waits = [...syncResources(action)].some((record) => awaited.has(record));
    const needed = neededBy(action).find((record) => lacking.has(record));
    const refused = (needed !== undefined && lacking.get(needed)) || (error ? item : undefined);
    // An error may also be a text of the phone's system, such as "no such file". That one isn't permanent: the next
    // attempt first looks for the file and, if it is gone, gives the permanent error "LOCAL_MEDIA_MISSING".
    const isStuck = isPermanent(refused?.error);
    yield { item, refused, isStuck, waits };
    if (refused) for (const record of lackedAfter(action)) lacking.set(record, refused);
    if (!isStuck) for (const record of heldUpBy(action)) awaited.add(record);
  }
}

/** What the server lacks without this action. Without a change to a message, such as a reaction, it lacks nothing. */
const lackedAfter = (action: StoreAction) => (action.type.startsWith('MESSAGE_') ? [] : ownRecords(action));

/** The first item that can be sent now, but for those that `passOver` leaves out. */
export function nextItem(
  items: readonly OutboxItem[],
  passOver: (item: OutboxItem) => boolean,
): OutboxItem | undefined {
  for (const { item, isStuck, waits } of inLine(items))
    if (!waits && !isStuck && !passOver(item)) return item;
  return undefined;
}

/**
 * Whether something is still on its way to the server. What was refused for good doesn't count, nor what waits behind
 * it. Otherwise a photo that is lost would keep somebody for ever from leaving the pair.
 */
export function hasUnsentChanges(items: readonly OutboxItem[]): boolean {
  for (const { isStuck } of inLine(items)) if (!isStuck) return true;
  return false;
}

/** By item, the refused one because of which it can't be sent: itself, or an earlier one without which it can't go. */
export function refusals(items: readonly OutboxItem[]): Map<OutboxItem, OutboxItem> {
  const found = new Map<OutboxItem, OutboxItem>();
  if (!items.some(({ error }) => error)) return found;
  for (const { item, refused } of inLine(items)) if (refused) found.set(item, refused);
  return found;
}

export const blockedBy = (item: OutboxItem, items: readonly OutboxItem[]) => refusals(items).get(item);

/**
 * Called at a start with what an earlier run has left: takes the `error` from items that may succeed now. Refusals that
 * were the fault of earlier versions of the application are forgiven once. "INVALID_OPERATION" is forgiven at every
 * start: the server didn't know the action, and may have been updated since.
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

/** The item with further moves of a game on one phone added to it. Gives nothing if it can't take them. */
export function withMoves(item: OutboxItem, moves: ActionOf<'LOCAL_GAME_ACTIONS'>): OutboxItem | undefined {
  const { id, place, action, error, playedIn } = item;
  if (error || action.type !== moves.type) return undefined;
  const actions = [...action.actions, ...moves.actions];
  return actions.length > BATCH_LIMIT ? undefined : { id, place, playedIn, action: { ...moves, actions } };
}
