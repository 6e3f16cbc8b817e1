import type { ChatMessage, ChatPage } from '@/domain/records/dialogue';
import { messagePreview } from '@/store/dialogue/messageTexts';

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

/** Of the visible messages those of the page, and of those what is being searched for. */
export function shownChatMessages(
  visible: ChatMessage[],
  page: ChatPage | undefined,
  searchText: string,
): ChatMessage[] {
  let shown = visible;
  if (page) {
    const ids = new Set(page.ids);
    const tail = new Set(page.tail);
    const isNewest = !page.newer && !page.scope.query;
    // What is on no page has been written here, and the server hasn't placed it yet.
    shown = visible.filter(({ id }) => ids.has(id) || (isNewest && !tail.has(id)));
  }
  const query = searchQuery(searchText);
  return query ? shown.filter((message) => messagePreview(message).toLowerCase().includes(query)) : shown;
}
