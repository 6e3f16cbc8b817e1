import { sameContent } from '@/domain/base/sameContent';
import type { ChatMessage, ChatPage, ChatScope, ReadMarks } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import { unreadChatCount } from './readMarks';

/**
 * The server sends the dialogue page by page. The window is what a device has got of it so far, as one
 * stretch: reading on from an end makes it longer, a jump elsewhere starts a new one.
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

/** A search for nothing is none. */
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

  const previous = kept?.owner === owner ? kept : undefined;
  const joined = previous?.page && continues(previous.page, source) ? previous : undefined;
  const known = knownMessages(joined, source, state.messages);
  const isKnown = (id: string) => known.has(id);

  const joinedIds = layOver(joined?.page?.ids ?? [], source.ids) ?? source.ids;
  const stretch = [...new Set(joinedIds)].filter(isKnown);
  // The newest messages come with every page. Once the window reaches them, it ends with them.
  const tail = source.tail.filter(isKnown);
  const upToTail = source.scope.query ? undefined : layOver(stretch, tail);
  const ids = upToTail ?? stretch;

  // Last come messages of this device that are not on any page yet.
  const shown = new Set([...ids, ...tail, ...state.messages.map(({ id }) => id)]);
  const messages = keepUnchanged(
    previous?.messages ?? [],
    [...shown].flatMap((id) => known.get(id) ?? []),
  );
  const chatRead = joinReadMarks(joined, source, state.chatRead, messages);

  // What the window holds beyond the page isn't outside any more. Mostly nothing is, and counting takes long.
  const { outsideUnread = 0 } = source;
  const unreadBeyond =
    outsideUnread && unreadChatCount({ ...withoutPage, messages, chatRead }) - unreadChatCount(withoutPage);
  // A page that goes on at one end says nothing about the other.
  const { direction } = source.scope;
  const { older } = (direction === 'newer' && joined?.page) || source;
  const { newer } = (direction === 'older' && joined?.page) || source;
  const page: ChatPage = {
    ...source,
    ids,
    outsideUnread: Math.max(0, outsideUnread - unreadBeyond),
    older,
    newer: !upToTail && (newer || source.tail.some((id) => !ids.includes(id))),
  };
  const generation = previous ? previous.generation + (joined ? 0 : 1) : 0;
  return { owner, generation, source, page, chatRead, messages };
}

/** Whether a page belongs to the same stretch as the one before it: asked for again, or read on from there. */
function continues(previous: ChatPage, page: ChatPage): boolean {
  if (sameChatScope(previous.scope, page.scope)) return true;
  const { anchor, direction, query } = page.scope;
  return (
    anchor !== undefined &&
    direction !== undefined &&
    query === previous.scope.query &&
    previous.ids.includes(anchor) &&
    page.ids.includes(anchor)
  );
}

/**
 * Puts a newer version of a stretch into a list, in place of all from the first to the last id that both
 * have: what is missing in between was deleted. Gives nothing when they have none in common.
 */
function layOver(ids: string[], stretch: string[]): string[] | undefined {
  const inStretch = new Set(stretch);
  const first = ids.findIndex((id) => inStretch.has(id));
  if (first < 0) return undefined;
  const last = ids.findLastIndex((id) => inStretch.has(id));
  return [...ids.slice(0, first), ...stretch, ...ids.slice(last + 1)];
}

/** By id, all that the window may show. */
function knownMessages(
  joined: ChatWindow | undefined,
  source: ChatPage,
  current: ChatMessage[],
): Map<string, ChatMessage> {
  const known = new Map<string, ChatMessage>();
  for (const message of [...(joined?.messages ?? []), ...current]) known.set(message.id, message);

  // The same page again, with a message missing: it was deleted on this device.
  const stillThere = new Set(current.map(({ id }) => id));
  const deletable = joined?.source === source ? source.ids : [];
  for (const id of [...deletable, ...(source.checkedIds ?? [])]) if (!stillThere.has(id)) known.delete(id);

  if (source.pins) {
    const pinnedAt = new Map(source.pins.map((pin) => [pin.id, pin.pinnedAt]));
    for (const [id, message] of known) {
      if (message.pinnedAt !== pinnedAt.get(id)) known.set(id, { ...message, pinnedAt: pinnedAt.get(id) });
    }
  }
  return known;
}

/** A reply brings its whole page as new objects, and the screen draws a row again for each that it doesn't know. */
function keepUnchanged(before: ChatMessage[], messages: ChatMessage[]): ChatMessage[] {
  const byId = new Map(before.map((message) => [message.id, message]));
  const kept = messages.map((message) => {
    const known = byId.get(message.id);
    return known && sameContent(known, message) ? known : message;
  });
  return kept.length === before.length && kept.every((message, i) => message === before[i]) ? before : kept;
}

/** The server sends the marks of its page only. Those of other messages stay as they were. */
function joinReadMarks(
  joined: ChatWindow | undefined,
  source: ChatPage,
  current: ChatWindow['chatRead'],
  messages: ChatMessage[],
): ChatWindow['chatRead'] {
  if (!joined) return current;
  const sent = new Set([...source.ids, ...source.tail]);
  const others = new Set(messages.flatMap(({ id }) => (sent.has(id) ? [] : id)));
  const marksOf = (person: Person): ReadMarks => {
    const earlier = Object.entries(joined.chatRead[person]).filter(([id]) => others.has(id));
    return { ...Object.fromEntries(earlier), ...current[person] };
  };
  return { me: marksOf('me'), partner: marksOf('partner') };
}
