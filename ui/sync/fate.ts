import { blockedBy, isOffline, type OutboxItem } from '@/cloud/outbox/outboxItems';
import type { PairState } from '@/domain/records/pairState';
import type { StoreAction } from '@/store/actions';
import { chatPins } from '@/store/dialogue/pins';
import type { Sync } from './syncContext';

/**
 * What has become of something that was done on this phone. The partner can have it only once it is "saved".
 *
 * - "saving": it is on its way
 * - "waiting": there is no connection. Nothing has failed, it goes by itself
 * - "refused": by the server or the phone, or it follows something that was. It stays in the outbox, and can be sent again
 * - "overtaken": the server has answered, and something else stands there. Nothing is left to send
 */
export type Fate = 'saved' | 'saving' | 'waiting' | 'refused' | 'overtaken';

/** How something that was done is known again. */
export type Deed = {
  /** In the outbox, where it is still on its way. */
  isIn: (action: StoreAction) => boolean;
  /**
   * In what the server has.
   *
   * @param waits whether it is still in the outbox
   */
  isConfirmed: (confirmed: PairState, waits: boolean) => boolean;
  /** What is told of it while there is no connection, if that isn't to be sent. */
  waiting?: string;
  /** What is told of it when something else stands there. */
  overtaken?: string;
};

const messageGone = 'Этого сообщения больше нет.';
export const notDeleted = 'Не удалено: партнёр успел здесь что-то добавить.';

export const sending = (messageId: string): Deed => ({
  isIn: (action) =>
    (action.type === 'MESSAGE' || action.type === 'VOICE_SEND') && action.message.id === messageId,
  isConfirmed: ({ messages }) => messages.some(({ id }) => id === messageId),
  overtaken: messageGone,
});

/** Of what leaves nothing by which it could be known: it has arrived once it has left the outbox. */
export const doing = (isIn: Deed['isIn']): Deed => ({ isIn, isConfirmed: (_, waits) => !waits });

export const unpinning = (messageId: string): Deed =>
  doing((action) => action.type === 'MESSAGE_PIN' && action.id === messageId);

export const pinning = (messageId: string): Deed => ({
  ...unpinning(messageId),
  isConfirmed: (confirmed) => chatPins(confirmed).some(({ id }) => id === messageId),
  overtaken: messageGone,
});

const deletedFrom = {
  MESSAGE_DELETE: 'messages',
  NOTE_DELETE: 'notes',
  WISH_DELETE: 'wishes',
  EVENT_DELETE: 'sharedEvents',
  MOMENT_DELETE: 'savedMoments',
  MEMORY_DELETE: 'memories',
} as const;

/** Until it has left the outbox, the partner still has the record. */
export const deleting = ({ type, id }: { type: keyof typeof deletedFrom; id: string }): Deed => ({
  isIn: (action) => action.type === type && action.id === id,
  // One that isn't loaded, as an old message, is missing there from the beginning.
  isConfirmed: (confirmed, waits) => !waits && !confirmed[deletedFrom[type]].some((each) => each.id === id),
  waiting: 'Удалится, когда появится связь',
  overtaken: notDeleted,
});

/**
 * The one answer to that question, for screens, notices and jumps. It takes all that it compares from one moment: whatever moves
 * from the outbox into a state that is drawn later would be in neither.
 */
export function fateOf(deed: Deed, { confirmedState, items, status }: Sync): Fate {
  const item = items.findLast(({ action }) => deed.isIn(action));
  if (deed.isConfirmed(confirmedState, item !== undefined)) return 'saved';
  if (!item) return 'overtaken';
  if (refusalOf(deed, items)) return 'refused';
  return isOffline(status) ? 'waiting' : 'saving';
}

/** Why something was refused, or what it follows. */
export function refusalOf({ isIn }: Pick<Deed, 'isIn'>, items: readonly OutboxItem[]): string | undefined {
  const item = items.findLast(({ action }) => isIn(action));
  // Of several versions the last one counts, and takes the place of those before it.
  const others = items.filter((each) => each === item || !isIn(each.action));
  return item && blockedBy(item, others)?.error;
}
