import { withoutMyNuances } from '@/domain/questionnaire/questionnaireSaving';
import { meaningOf } from '@/store/actionMeanings';
import type { StoreAction } from '@/store/actions';
import { isPrivate, savedAsPrivate, savedEntry } from '@/store/privateEntries';
import { syncDependsOn } from '@/store/resources';
import type { OutboxItem } from './outboxItems';

/** Messages that are going to be deleted, so that the server doesn't tell the partner of them. */
export const messagesDeletedBy = (items: readonly OutboxItem[]): string[] =>
  items
    .flatMap(({ action }) => meaningOf(action).deletes?.(action) ?? [])
    .flatMap((record) => (record.startsWith('message:') ? record.slice('message:'.length) : []));

/**
 * An action in the form in which it is sent now, given the items after it.
 *
 * - If the next item that concerns a message deletes it, the message is marked as `deleted`. Then only its photo is
 *   kept, among the moments, and the partner hears nothing of the message.
 * - What a later item makes private, such as a note, is sent as private, so that the partner never sees it.
 * - An answer in the questionnaire «Мои тонкости» that a later item deletes is sent empty, so that the partner never
 *   reads it.
 */
export function asSent(action: StoreAction, later: readonly OutboxItem[]): StoreAction {
  const entry = savedEntry(action);
  if (entry) {
    const versions = later.flatMap(({ action: next }) => savedEntry(next) ?? []);
    const isHidden = versions.some((version) => version.id === entry.id && isPrivate(version));
    return isHidden && !isPrivate(entry) ? savedAsPrivate(action) : action;
  }
  if (action.type === 'MY_NUANCES_SAVE') {
    const takenBack = later.flatMap(({ action: next }) =>
      next.type === 'MESSAGE_DELETE' && next.withdraws ? next.withdraws.id : [],
    );
    return takenBack.length ? { ...action, answers: withoutMyNuances(action.answers, takenBack) } : action;
  }
  if (action.type !== 'MESSAGE') return action;
  const next = later.find((item) => syncDependsOn(action, item.action))?.action;
  const isDeleted = next?.type === 'MESSAGE_DELETE' && next.id === action.message.id;
  return isDeleted ? { ...action, deleted: true } : action;
}
