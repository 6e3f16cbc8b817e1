import { dialogueEventKey } from '@/domain/dialogue/messages';
import type { ChatMessage, ChatPage, ChatScope } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { sameChatScope } from '@/store/dialogue/chatWindow';
import { foundBy } from '@/store/dialogue/visibleMessages';

/** The distance of the viewport from the oldest end. The list itself gives the `offset` from the newest end. */
export function historyScrollY(contentHeight: number, viewportHeight: number, offset: number): number {
  const span = Math.max(0, contentHeight - viewportHeight);
  return Math.max(0, Math.min(span, span - offset));
}

/** The index of a row's message. The rows of the list begin with the newest message, `messages` with the oldest. */
export const historyIndex = (length: number, index: number): number => length - 1 - index;

/** The ids of the messages that were added at the newest end. Older messages that were loaded don't count. */
export function appendedHistoryIds(
  previousIds: ReadonlySet<string>,
  shown: readonly Pick<ChatMessage, 'id'>[],
): Set<string> {
  const lastKnown = shown.findLastIndex(({ id }) => previousIds.has(id));
  const isFirstEver = previousIds.size === 0 && shown.length === 1;
  return new Set(lastKnown >= 0 || isFirstEver ? shown.slice(lastKnown + 1).map(({ id }) => id) : []);
}

export const searchQuery = (searchText: string): string => searchText.trim().toLowerCase();

/** Whether the reader has gone back to the newest messages, but the loaded page is still that of a search or a jump. */
export function awaitsNewest(page: ChatPage | undefined, askedScope: ChatScope, searchText: string): boolean {
  if (!page || searchQuery(searchText)) return false;
  return sameChatScope(askedScope, {}) && !sameChatScope(page.scope, {});
}

export const hasNewer = (page: ChatPage | undefined, askedScope: ChatScope, searchText: string): boolean =>
  Boolean(page?.newer) && !awaitsNewest(page, askedScope, searchText);

/** Whether the page holds what the server has found for the text. */
export function answersSearch(page: ChatPage | undefined, searchText: string): boolean {
  const query = searchQuery(searchText);
  return query !== '' && page?.scope.query === query;
}

/** The messages to show of the loaded page. Until the server's search is done, the phone searches those that it has. */
export function shownChatMessages(
  state: PairState,
  visible: ChatMessage[],
  page: ChatPage | undefined,
  searchText: string,
  wantsNewest = false,
): ChatMessage[] {
  const query = searchQuery(searchText);
  const shown = page ? messagesOfPage(visible, page, wantsNewest) : visible;
  const isAsked = query && !answersSearch(page, searchText);
  return isAsked ? shown.filter(foundBy(state, query)) : shown;
}

function messagesOfPage(
  visible: readonly ChatMessage[],
  page: ChatPage,
  wantsNewest: boolean,
): ChatMessage[] {
  const ids = new Set(page.ids);
  const tail = new Set(page.tail);
  // The page and its `tail` name all messages that the phone has from the server. Any other message was written on this
  // phone, and the server hasn't given it its place yet.
  const isUnplaced = ({ id }: ChatMessage) => !ids.has(id) && !tail.has(id);
  const isNewest = !page.newer && !page.scope.query;
  if (isNewest || !wantsNewest) {
    return visible.filter((message) => ids.has(message.id) || (isNewest && isUnplaced(message)));
  }
  // Without a connection the newest page doesn't come. But every page brings the newest messages along as its `tail`.
  const byId = new Map(visible.map((message) => [message.id, message]));
  return [...page.tail.flatMap((id) => byId.get(id) ?? []), ...visible.filter(isUnplaced)];
}

/**
 * Where to find a message to which the reader wants to jump:
 *
 * - an object: the dialogue can show the message, on the page with this `scope`. If the dialogue shows another message
 *   about the same event in its place, `id` is the id of that one
 * - "hidden": the phone has the message, but the dialogue doesn't show it
 * - "gone": it was deleted
 * - "unread": the phone doesn't have its page, so the server has to be asked
 */
export type Whereabouts = { id: string; scope: ChatScope } | 'hidden' | 'gone' | 'unread';

export function whereabouts(
  { messages, chatPage: page }: Pick<PairState, 'messages' | 'chatPage'>,
  visible: readonly ChatMessage[],
  wanted: string,
): Whereabouts {
  const stored = messages.find(({ id }) => id === wanted);
  if (!stored) {
    const isLookedFor = page?.scope.anchor === wanted && !page.scope.direction;
    return !page || isLookedFor || [...page.ids, ...page.tail].includes(wanted) ? 'gone' : 'unread';
  }
  const event = dialogueEventKey(stored);
  // Of several messages about one event, the dialogue shows only one.
  const shown =
    visible.find(({ id }) => id === wanted) ??
    visible.find((message) => event && dialogueEventKey(message) === event);
  if (!shown) return 'hidden';
  if (!page) return { id: shown.id, scope: {} };
  const isOn = (wantsNewest: boolean) => messagesOfPage(visible, page, wantsNewest).includes(shown);
  if (!page.scope.query && isOn(false)) return { id: shown.id, scope: page.scope };
  // The phone may have the message only as a result of a search, without the messages around it. Then the server has to
  // be asked, unless the message is one of the newest.
  return isOn(true) ? { id: shown.id, scope: {} } : 'unread';
}
