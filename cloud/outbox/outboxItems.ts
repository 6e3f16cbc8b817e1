import type { ActionOf, StoreAction } from '@/store/actions';
import { syncResources } from '@/store/resources';

/** An action that the server has not confirmed yet. */
export type OutboxItem = {
  /** Goes with the action to the server, which takes each id once, however often it is sent. */
  id: string;
  /** Never changed in place: uploading its media gives a new one. */
  action: StoreAction;
  /** Why it was refused. */
  error?: string;
  /** Say that an earlier refusal was forgiven, since a newer version of the application may do better. */
  uploadVersion?: number;
  noteRecoveryVersion?: number;
  /** Is on the device's disk. Of this run only, and never stored itself. */
  localSaved?: boolean;
};

export type SyncPhase = 'ready' | 'sending' | 'offline' | 'storage' | 'blocked';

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
};

/** Sending such an action again would change nothing: it waits until the person asks for it. */
const permanentCodes = new Set([
  'STALE_ACTION',
  'INVALID_MEDIA',
  'LOCAL_MEDIA_MISSING',
  'TOO_LARGE',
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
    const resources = [...syncResources(item.action)];
    const waits = resources.some((resource) => taken.has(resource));
    for (const resource of resources) taken.add(resource);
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
    const resources = [...syncResources(item.action)];
    if (!isPermanent(item.error) && !resources.some((resource) => stuck.has(resource))) return true;
    for (const resource of resources) stuck.add(resource);
    return false;
  });
}

/** Refusals that earlier versions have caused are forgiven once. */
export function forgiveOldRefusals(items: readonly OutboxItem[]): void {
  for (const item of items) {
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

const hopelessMedia = new Set(['LOCAL_MEDIA_MISSING', 'TOO_LARGE']);

/** Messages whose file is gone or too large, and which were deleted before they could be sent. */
export function lostAndDeleted(items: readonly OutboxItem[]): OutboxItem[] {
  const deleted = new Set(items.flatMap(({ action }) => (action.type === 'MESSAGE_DELETE' ? action.id : [])));
  if (!deleted.size) return [];
  return items.filter(
    ({ action, error = '' }) =>
      (action.type === 'MESSAGE' || action.type === 'VOICE_SEND') &&
      deleted.has(action.message?.id) &&
      (hopelessMedia.has(error) || /no such file|couldn.t be opened.*file/is.test(error)),
  );
}

const MOST_MOVES = 100;

/** The last item with further moves of a game on this phone, if they fit into it. */
export function withMoves(item: OutboxItem, moves: ActionOf<'LOCAL_GAME_ACTIONS'>): OutboxItem | undefined {
  const { id, action, error } = item;
  if (error || action.type !== moves.type) return undefined;
  const actions = [...action.actions, ...moves.actions];
  return actions.length > MOST_MOVES ? undefined : { id, action: { ...moves, actions } };
}
