import { withEntries } from '@/domain/base/copies';
import { notificationVersion } from '@/domain/dialogue/dialogueEvents';
import { heldMessages, withoutHeld } from '@/domain/dialogue/messages';
import { otherPerson } from '@/domain/pair/persons';
import type { ChatMessage, ReadMarks } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import { PARTNER_JOINED } from '@/store/games/gameInvitations';
import { isMoodMessage } from './messageTexts';
import { showMessages } from './visibleMessages';

/**
 * What each partner has seen of the dialogue: by message, the version that they saw. An event that is written
 * again has a new version, and is unread again.
 */

/** Whether a message is news for a person. */
export function incomingMessage(message: ChatMessage, person: Person): boolean {
  const { from, notificationFor, newsForBoth, notificationText, wishDigest, invitation, actor } = message;
  if (from !== 'system') return from !== person;
  // A notification tells the inviter that the partner has joined the game. In the dialogue there is nothing new to
  // read.
  if (notificationText === PARTNER_JOINED) return false;
  if (notificationFor) return newsForBoth || notificationFor === person;
  const source = wishDigest?.author ?? invitation?.by ?? actor;
  if (source) return source !== person;
  return Boolean(message.scheduledEventId && !message.reminderPreview);
}

/** @param versions if given, only the messages listed here, and only if they still have the listed version */
export function unreadMessages(state: PairState, versions?: ReadMarks): ChatMessage[] {
  const { activePerson, chatRead } = state;
  const marks = chatRead[activePerson];
  const listed = versions === undefined ? undefined : new Map(Object.entries(versions ?? {}));
  const isNews = (message: ChatMessage) => incomingMessage(message, activePerson);
  const mayBeUnread = (message: ChatMessage) => {
    if (listed && !listed.has(message.id)) return false;
    // A mood is stored as a message of the application. `showMessages` makes it one of the person who feels so, and
    // only then `isNews` can tell whose it is.
    if (!isNews(message) && !isMoodMessage(message)) return false;
    const version = notificationVersion(message);
    return marks[message.id] !== version && (!listed || listed.get(message.id) === version);
  };
  // On the server, `state.messages` may be only a part of the dialogue. All unread messages are in that part, so the
  // rest isn't loaded.
  const messages = heldMessages(state.messages);
  return showMessages({ ...state, messages }, mayBeUnread).filter(isNews);
}

export const versionsOf = (messages: ChatMessage[]): ReadMarks =>
  Object.fromEntries(messages.map((message) => [message.id, notificationVersion(message)]));

export function unreadChatCount(state: PairState): number {
  return (state.chatPage?.outsideUnread ?? 0) + unreadMessages(state).length;
}

/**
 * Removes the application's messages about something that has just become private, as far as the partner hasn't read
 * them.
 */
export function withoutUnreadNews(state: PairState, isAbout: (message: ChatMessage) => boolean): PairState {
  const partner = otherPerson(state.activePerson);
  const marks = state.chatRead[partner];
  const isGone = (message: ChatMessage) =>
    isAbout(message) &&
    incomingMessage(message, partner) &&
    marks[message.id] !== notificationVersion(message);
  return heldMessages(state.messages).some(isGone) ? withoutHeld(state, isGone) : state;
}

/** What "CHAT_READ" carries when all that is shown has been seen. */
export function chatReadVersions(state: PairState): ReadMarks {
  return versionsOf(unreadMessages(state));
}

/** @param versions what the device has shown: an event that was written again since then stays unread */
export function markChatRead(state: PairState, person: Person, versions?: ReadMarks): PairState {
  if (person !== state.activePerson || !state.hydrated) return state;
  const seen = unreadMessages(state, versions);
  const { chatPage, chatRead } = state;
  if (seen.length === 0 && !chatPage?.outsideUnread) return state;
  return {
    ...state,
    chatRead: { ...chatRead, [person]: withEntries(chatRead[person], versionsOf(seen)) },
    ...(chatPage && { chatPage: { ...chatPage, outsideUnread: 0 } }),
  };
}

export function withoutMark(state: PairState, id: string): PairState {
  const without = ({ [id]: _seen, ...marks }: ReadMarks) => marks;
  const { me, partner } = state.chatRead;
  return { ...state, chatRead: { me: without(me), partner: without(partner) } };
}

/** If no marks are stored for a person, all messages count as read. */
export function restoreChatRead(messages: ChatMessage[], stored: unknown): Record<Person, ReadMarks> {
  const versions = new Map(messages.map((message) => [message.id, notificationVersion(message)]));
  const all: Partial<Record<Person, unknown>> = typeof stored === 'object' && stored ? stored : {};
  const marksOf = (marks: unknown): ReadMarks => {
    if (typeof marks !== 'object' || !marks || Array.isArray(marks)) return Object.fromEntries(versions);
    return Object.fromEntries(
      Object.entries(marks).filter(([id, version]) => versions.has(id) && typeof version === 'string'),
    );
  };
  return { me: marksOf(all.me), partner: marksOf(all.partner) };
}
