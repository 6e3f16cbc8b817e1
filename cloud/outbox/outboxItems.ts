import type { ActionOf, StoreAction } from '@/store/actions';
import { BATCH_LIMIT } from '@/store/localGames';
import { heldUpBy, syncResources } from '@/store/resources';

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
  /** It was sent, but no reply has come. So the server may have it already. */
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
 * Goes through the items in their order and says of each whether it can be sent. An item waits for every earlier one
 * that touches the same record. If the earlier one was refused for good, this holds only for the records that
 * `keptForGood` gives.
 *
 * - `waits`: there is an earlier item for which this one has to wait
 * - `refused`: the refused item because of which this one can't be sent: itself, or an earlier one
 * - `isStuck`: the item in `refused` was refused for good, so this one waits until the person does something about that
 */
function* inLine(items: readonly OutboxItem[]) {
  /**
   * The records for which later items have to wait, by their names in `syncResources`. The value is the refused item
   * that holds up the record, or undefined when the earlier items only haven't been sent yet.
   */
  const taken = new Map<string, OutboxItem | undefined>();
  for (const item of items) {
    const before = [...syncResources(item.action)].filter((resource) => taken.has(resource));
    const refused = item.error ? item : before.map((resource) => taken.get(resource)).find(Boolean);
    // An error may also be a text of the phone's system, such as "no such file". That one isn't permanent: the next
    // attempt first looks for the file and, if it is gone, gives the permanent error "LOCAL_MEDIA_MISSING".
    const isStuck = isPermanent(refused?.error);
    yield { item, refused, isStuck, waits: before.length > 0 };
    const kept = isStuck ? keptForGood(item.action) : heldUpBy(item.action);
    for (const resource of kept) taken.set(resource, taken.get(resource) ?? refused);
  }
}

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

/** The refused item because of which this one can't be sent: itself, or an earlier one for which it has to wait. */
export function blockedBy(item: OutboxItem, items: readonly OutboxItem[]): OutboxItem | undefined {
  for (const each of inLine(items)) if (each.item === item) return each.refused;
  return undefined;
}

/**
 * The records for which later items have to wait when this action is stuck (`isStuck`): only those with an id of their
 * own. Otherwise one refused mood would hold up all later moods, since all moods have the same name, "mood".
 */
function keptForGood(action: StoreAction): string[] {
  // Only the new message itself, and not the earlier messages that it replies to or forwards: the person must still be
  // able to delete those.
  if (action.type === 'MESSAGE' || action.type === 'VOICE_SEND') return [`message:${action.message?.id}`];
  // A change to a message, such as a reaction: nothing that is done later needs it.
  if (action.type.startsWith('MESSAGE_')) return [];
  // "action:TYPE" stands for actions that name no record.
  return [...syncResources(action)].filter((each) => each.includes(':') && !each.startsWith('action:'));
}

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
