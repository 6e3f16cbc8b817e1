import { withEntries } from '@/domain/base/copies';
import { sameContent } from '@/domain/base/sameContent';
import type { ChatMessage, ChatPage, ChatScope, ReadMarks } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import { CHAT_CACHE_LIMIT } from './chatHistoryCache';
import { unreadMessages, versionsOf } from './readMarks';

/**
 * The server sends the dialogue page by page. The device joins the pages to a window, which is a part of the dialogue
 * without gaps. Reading on makes the window longer, and a jump to another message starts a new one. The newest messages
 * are always kept as well, so that the person can go back to them without a connection.
 */
export type ChatWindow = {
  /** User, pair and person, joined by colons. */
  owner: string;
  /** Tells one window from the next: the list on the screen starts anew with each. */
  generation: number;
  /** The page that the window was last made from, as the server sent it. */
  source?: ChatPage;
  /** The same page with the ids of the whole window. */
  page?: ChatPage;
  chatRead: Record<Person, ReadMarks>;
  messages: ChatMessage[];
};

/** An empty query counts as none. */
export function sameChatScope(a: ChatScope, b: ChatScope): boolean {
  return a.anchor === b.anchor && a.direction === b.direction && (a.query ?? '') === (b.query ?? '');
}

/** Adds a page to what the device has kept. The state is as the server sent it, `chatPage` included. */
export function reconcileChatWindow(
  kept: ChatWindow | undefined,
  owner: string,
  state: PairState,
): ChatWindow {
  const { chatPage: source, ...withoutPage } = state;
  if (!source) return { owner, generation: 0, chatRead: state.chatRead, messages: state.messages };

  const previous = kept?.owner === owner ? withoutMoved(kept, state.messages) : undefined;
  const joined = previous?.page && continues(previous.page, source) ? previous : undefined;
  const known = knownMessages(previous, source, state.messages);
  const isKnown = (id: string) => known.has(id);

  const newest = newestIds(previous?.page);
  const isBack = !joined && sameChatScope(source.scope, {});
  const before = joined?.page?.ids ?? (isBack ? newest : []);
  // The device has asked for a page around a message, the `anchor`. If that was deleted or has moved to the end of the
  // dialogue, the server sends the newest page instead. The window then stays where it is, and so does the reader.
  const isElsewhere = joined && source.scope.anchor !== undefined;
  const joinedIds = layOver(before, source.ids) ?? (isElsewhere ? before : source.ids);
  const stretch = [...new Set(joinedIds)].filter(isKnown);
  // Every page also brings the newest messages of the dialogue, as its `tail`. If the window overlaps them, they are
  // joined to it.
  const upToTail = source.scope.query ? undefined : layOver(stretch, source.tail.filter(isKnown));
  const ids = upToTail ?? stretch;
  const tail = ((!upToTail && layOver(newest, source.tail)) || source.tail).filter(isKnown);

  // Messages that are on no page yet come last. Those of `checkedIds` aren't new: the device has them already, and has
  // only asked the server whether they still exist.
  const asked = new Set(source.checkedIds);
  const unplaced = state.messages.flatMap(({ id }) => (asked.has(id) ? [] : id));
  const messages = keepUnchanged(
    previous?.messages ?? [],
    [...new Set([...ids, ...tail, ...unplaced])].flatMap((id) => known.get(id) ?? []),
  );

  const isSent = new Set(state.messages.map(({ id }) => id));
  const isBeyond = ({ id }: ChatMessage) => !isSent.has(id);
  const marks = joinReadMarks(previous, state, messages.filter(isBeyond));
  // Of the messages that the server hasn't sent with this page, it says only how many are unread (`outsideUnread`). If
  // this device counts more, the person has read some on another device: the earliest, since people read from top to
  // bottom.
  const unread = unreadMessages({ ...withoutPage, messages, chatRead: marks }).filter(isBeyond);
  const { outsideUnread = unread.length } = source;
  const readElsewhere = unread.slice(0, Math.max(0, unread.length - outsideUnread));

  // `older` and `newer` tell whether there are more messages at either end of the window. A page that makes it longer
  // at one end says nothing about the other, so there the earlier value stays.
  const { direction } = source.scope;
  const { older } = (direction === 'newer' && joined?.page) || source;
  const { newer } = (direction === 'older' && joined?.page) || source;
  const page: ChatPage = {
    ...source,
    ids,
    tail,
    outsideUnread: Math.max(0, outsideUnread - unread.length),
    older,
    newer: !upToTail && (newer || source.tail.some((id) => !ids.includes(id))),
  };
  const generation = previous ? previous.generation + (joined ? 0 : 1) : 0;
  const chatRead = withMarks(marks, state.activePerson, versionsOf(readElsewhere));
  return { owner, generation, source, page, chatRead, messages };
}

/** The ids of the newest messages that the device holds, without a gap up to the end of the dialogue. */
export function newestIds(page?: ChatPage): string[] {
  if (!page) return [];
  return (page.newer || page.scope.query ? page.tail : page.ids).slice(-CHAT_CACHE_LIMIT);
}

/**
 * Takes messages out of their old places in the window if they have moved to the end of the dialogue. The
 * message about a question does so when the second partner answers it.
 */
function withoutMoved(kept: ChatWindow, current: ChatMessage[]): ChatWindow {
  const times = new Map(kept.messages.map(({ id, createdAt }) => [id, createdAt]));
  const moved = new Set(
    current.flatMap(({ id, createdAt }) => (times.has(id) && times.get(id) !== createdAt ? id : [])),
  );
  if (!kept.page || moved.size === 0) return kept;
  const stays = (id: string) => !moved.has(id);
  const page = { ...kept.page, ids: kept.page.ids.filter(stays), tail: kept.page.tail.filter(stays) };
  return { ...kept, page };
}

/** Whether a page is the previous one, asked for again, or goes on from a message of that one. */
function continues(previous: ChatPage, page: ChatPage): boolean {
  const { anchor, direction, query } = page.scope;
  if (sameChatScope(previous.scope, page.scope)) {
    // If more messages have come than fit on the newest page, some are missing before it.
    const isNewest = anchor === undefined && !query;
    return !isNewest || previous.ids.length === 0 || previous.ids.some((id) => page.ids.includes(id));
  }
  return (
    anchor !== undefined &&
    direction !== undefined &&
    query === previous.scope.query &&
    previous.ids.includes(anchor)
  );
}

/**
 * Puts `stretch` into the list, in place of everything from the first to the last id that both have. Ids in between
 * that `stretch` lacks are those of deleted messages. Gives nothing when the two have no id in common.
 */
function layOver(ids: string[], stretch: string[]): string[] | undefined {
  const inStretch = new Set(stretch);
  const first = ids.findIndex((id) => inStretch.has(id));
  if (first < 0) return undefined;
  const last = ids.findLastIndex((id) => inStretch.has(id));
  return [...ids.slice(0, first), ...stretch, ...ids.slice(last + 1)];
}

/** All messages that the window may show, by id. */
function knownMessages(
  previous: ChatWindow | undefined,
  source: ChatPage,
  current: ChatMessage[],
): Map<string, ChatMessage> {
  const known = new Map<string, ChatMessage>();
  for (const message of [...(previous?.messages ?? []), ...current]) known.set(message.id, message);

  // If the state has the same page as before, but lacks one of its messages, that was deleted on this device.
  const stillThere = new Set(current.map(({ id }) => id));
  const deletable = previous?.source === source ? source.ids : [];
  for (const id of [...deletable, ...(source.checkedIds ?? [])]) if (!stillThere.has(id)) known.delete(id);

  if (source.pins) {
    const pinnedAt = new Map(source.pins.map((pin) => [pin.id, pin.pinnedAt]));
    for (const [id, message] of known) {
      if (message.pinnedAt !== pinnedAt.get(id)) known.set(id, { ...message, pinnedAt: pinnedAt.get(id) });
    }
  }
  return known;
}

/** Every response brings its page as new objects. Unchanged messages keep the old ones, so that no row renders again. */
function keepUnchanged(before: ChatMessage[], messages: ChatMessage[]): ChatMessage[] {
  const byId = new Map(before.map((message) => [message.id, message]));
  const kept = messages.map((message) => {
    const known = byId.get(message.id);
    return known && sameContent(known, message) ? known : message;
  });
  return kept.length === before.length && kept.every((message, i) => message === before[i]) ? before : kept;
}

/** The server sends read marks only for the messages of the new page. Others (`beyond`) keep their earlier marks. */
function joinReadMarks(
  previous: ChatWindow | undefined,
  { chatRead }: PairState,
  beyond: ChatMessage[],
): ChatWindow['chatRead'] {
  if (!previous || beyond.length === 0) return chatRead;
  const others = new Set(beyond.map(({ id }) => id));
  const marksOf = (person: Person): ReadMarks => {
    const earlier = Object.entries(previous.chatRead[person]).filter(([id]) => others.has(id));
    return { ...Object.fromEntries(earlier), ...chatRead[person] };
  };
  return { me: marksOf('me'), partner: marksOf('partner') };
}

function withMarks(chatRead: ChatWindow['chatRead'], person: Person, marks: ReadMarks) {
  if (Object.keys(marks).length === 0) return chatRead;
  return { ...chatRead, [person]: withEntries(chatRead[person], marks) };
}
