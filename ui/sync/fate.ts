import { hasNeverLeft } from '@/cloud/outbox/delivery';
import { blockedBy, isOffline, type OutboxItem } from '@/cloud/outbox/outboxItems';
import type { PairState } from '@/domain/records/pairState';
import type { AnswerPlace, StoreAction } from '@/store/actions';
import { chatPins } from '@/store/dialogue/pins';
import { lateAnswer } from '@/store/sessions/arrivedAnswer';
import type { Sync } from './syncContext';

/**
 * What has become of something that was done on this phone. The partner can have it only once it is "saved".
 *
 * - "saving": it is on its way
 * - "waiting": there is no connection. Nothing has failed, and it is sent as soon as there is one
 * - "refused": the server or the phone has refused it, or an earlier change without which it can't go. It stays in the
 *   outbox, and can be sent again
 * - "overtaken": the server has handled it, but doesn't have what the person wanted: the partner has deleted the
 *   message that was to be pinned, say. Nothing is left to send
 */
export type Fate = 'saved' | 'saving' | 'waiting' | 'refused' | 'overtaken';

/** Something that the person has done, such as sending a message, and how to find out what has become of it. */
export type Deed = {
  /** Whether this action in the outbox is the one that belongs to the deed. */
  isIn: (action: StoreAction) => boolean;
  /**
   * Whether the server has carried it out.
   *
   * @param confirmed the pair's state as the server has it
   * @param waits whether the action is still in the outbox
   */
  isConfirmed: (confirmed: PairState, waits: boolean) => boolean;
  /** Whether it is done without the server, as when somebody deletes what has never left this phone. */
  isDoneHere?: (sync: Sync) => boolean;
  /** The notice while there is no connection. By default it says that something will be sent. */
  waiting?: string;
  /** The notice when nothing is left to send, but the server lacks the result. By default it is that of a success. */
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

/** For actions that leave nothing in the state to look for. They count as saved once they have left the outbox. */
export const doing = (isIn: Deed['isIn']): Deed => ({ isIn, isConfirmed: (_, waits) => !waits });

export const unpinning = (messageId: string): Deed =>
  doing((action) => action.type === 'MESSAGE_PIN' && action.id === messageId);

export const pinning = (messageId: string): Deed => ({
  ...unpinning(messageId),
  isConfirmed: (confirmed) => chatPins(confirmed).some(({ id }) => id === messageId),
  overtaken: messageGone,
});

/** By the deletion, the list in which the record stands. */
export const deletedFrom = {
  MESSAGE_DELETE: 'messages',
  NOTE_DELETE: 'notes',
  WISH_DELETE: 'wishes',
  EVENT_DELETE: 'sharedEvents',
  MOMENT_DELETE: 'savedMoments',
  MEMORY_DELETE: 'memories',
} as const;

type Deletion = { type: keyof typeof deletedFrom; id: string; withdraws?: AnswerPlace };

/**
 * A deletion. Until its action has left the outbox, the partner still sees the record, unless it has never left this
 * phone. `withdraws` is an answer that is taken back together with its message. `lateAnswer` then tells whether that has
 * worked.
 */
export const deleting = ({ type, id, withdraws }: Deletion): Deed => ({
  isIn: (action) => action.type === type && action.id === id,
  isDoneHere: ({ confirmedState, items }) =>
    !confirmedState[deletedFrom[type]].some((each) => each.id === id) &&
    hasNeverLeft({ type, id, withdraws } as StoreAction, items),
  // An old message may be missing only because it isn't loaded, so the action must have left the outbox, too.
  isConfirmed: (confirmed, waits) =>
    !waits &&
    (withdraws
      ? !lateAnswer(confirmed, { type: 'MESSAGE_DELETE', id, withdraws })
      : !confirmed[deletedFrom[type]].some((each) => each.id === id)),
  waiting: 'Удалится, когда появится связь',
  overtaken: notDeleted,
});

/**
 * What has become of `deed`. The outbox and the confirmed state have to be of the same moment, as `Sync` gives them.
 * Otherwise an action that has just been confirmed could be missing in both.
 */
export function fateOf(deed: Deed, sync: Sync): Fate {
  const { confirmedState, items, status } = sync;
  const item = items.findLast(({ action }) => deed.isIn(action));
  if (deed.isConfirmed(confirmedState, item !== undefined) || deed.isDoneHere?.(sync)) return 'saved';
  if (!item) return 'overtaken';
  if (refusalOf(deed, items)) return 'refused';
  return isOffline(status) ? 'waiting' : 'saving';
}

/** The code of a refusal: that of this action, or that of an earlier one without which it can't go. */
export function refusalOf({ isIn }: Pick<Deed, 'isIn'>, items: readonly OutboxItem[]): string | undefined {
  const item = items.findLast(({ action }) => isIn(action));
  // If several actions match, such as two saves of one note, only the last one counts: it replaces the earlier ones,
  // even if they were refused.
  const others = items.filter((each) => each === item || !isIn(each.action));
  return item && blockedBy(item, others)?.error;
}
