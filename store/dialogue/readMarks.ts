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
  // The game itself shows that. In the dialogue there is only the inviter's own invitation.
  if (notificationText === PARTNER_JOINED) return false;
  if (notificationFor) return newsForBoth || notificationFor === person;
  const source = wishDigest?.author ?? invitation?.by ?? actor;
  if (source) return source !== person;
  return Boolean(message.scheduledEventId && !message.reminderPreview);
}

/** @param versions only what is unread in these versions */
export function unreadMessages(state: PairState, versions?: ReadMarks): ChatMessage[] {
  const { activePerson, chatRead } = state;
  const marks = chatRead[activePerson];
  const listed = versions === undefined ? undefined : new Map(Object.entries(versions ?? {}));
  const isNews = (message: ChatMessage) => incomingMessage(message, activePerson);
  const mayBeUnread = (message: ChatMessage) => {
    if (listed && !listed.has(message.id)) return false;
    // Whose mood a message tells of is only known in the form in which it is shown.
    if (!isNews(message) && !isMoodMessage(message)) return false;
    const version = notificationVersion(message);
    return marks[message.id] !== version && (!listed || listed.get(message.id) === version);
  };
  // A part of the dialogue holds all unread messages too.
  const messages = heldMessages(state.messages);
  return showMessages({ ...state, messages }, mayBeUnread).filter(isNews);
}

export const versionsOf = (messages: ChatMessage[]): ReadMarks =>
  Object.fromEntries(messages.map((message) => [message.id, notificationVersion(message)]));

export function unreadChatCount(state: PairState): number {
  return (state.chatPage?.outsideUnread ?? 0) + unreadMessages(state).length;
}

/** Something has become a secret. Without what the application has told the partner about it, as far as that one hasn't read it. */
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

/** A person without stored marks has read everything so far. */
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
