import { dialogueEventKey } from '@/domain/dialogue/messages';
import type { ChatMessage, ChatPage, ChatScope } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { sameChatScope } from '@/store/dialogue/chatWindow';
import { foundBy } from '@/store/dialogue/visibleMessages';

/** The list counts from the newest end. All else in the dialogue counts from the oldest, as this does. */
export function historyScrollY(contentHeight: number, viewportHeight: number, offset: number): number {
  const span = Math.max(0, contentHeight - viewportHeight);
  return Math.max(0, Math.min(span, span - offset));
}

/** Where a row of the list stands among the messages. */
export const historyIndex = (length: number, index: number): number => length - 1 - index;

/** The messages that have come at the newest end. An older page brings none. */
export function appendedHistoryIds(
  previousIds: ReadonlySet<string>,
  shown: readonly Pick<ChatMessage, 'id'>[],
): Set<string> {
  const lastKnown = shown.findLastIndex(({ id }) => previousIds.has(id));
  const isFirstEver = previousIds.size === 0 && shown.length === 1;
  return new Set(lastKnown >= 0 || isFirstEver ? shown.slice(lastKnown + 1).map(({ id }) => id) : []);
}

export const searchQuery = (searchText: string): string => searchText.trim().toLowerCase();

/** The reader is back from a search or a jump, and the page that was asked for there hasn't been replaced yet. */
export function awaitsNewest(page: ChatPage | undefined, askedScope: ChatScope, searchText: string): boolean {
  if (!page || searchQuery(searchText)) return false;
  return sameChatScope(askedScope, {}) && !sameChatScope(page.scope, {});
}

/** Whether there are newer messages than those that show. There are none while `awaitsNewest` shows the `tail`. */
export const hasNewer = (page: ChatPage | undefined, askedScope: ChatScope, searchText: string): boolean =>
  Boolean(page?.newer) && !awaitsNewest(page, askedScope, searchText);

/** Whether the page holds what the server has found for the text. */
export function answersSearch(page: ChatPage | undefined, searchText: string): boolean {
  const query = searchQuery(searchText);
  return query !== '' && page?.scope.query === query;
}

/** The visible messages that belong to the page. Until the server has searched, the phone does so among what it holds. */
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
  // What is on no page has been written here, and the server hasn't placed it yet.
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
 * What the phone knows of a message that somebody wants to see: what shows in its place, and by which scope. It may be `hidden`,
 * `gone`, or `unread`, when only the server can tell.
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
  // Of several messages about one event, one shows.
  const shown =
    visible.find(({ id }) => id === wanted) ??
    visible.find((message) => event && dialogueEventKey(message) === event);
  if (!shown) return 'hidden';
  if (!page) return { id: shown.id, scope: {} };
  const isOn = (wantsNewest: boolean) => messagesOfPage(visible, page, wantsNewest).includes(shown);
  if (!page.scope.query && isOn(false)) return { id: shown.id, scope: page.scope };
  // The search has found it, without what stands around it.
  return isOn(true) ? { id: shown.id, scope: {} } : 'unread';
}
