import { notificationVersion } from '../../../domain/dialogueEvents';
import type {
  ActivityRef,
  ChatMessage,
  ChatPage,
  ChatScope,
  ReadMarks,
} from '../../../domain/records/dialogue';
import type { PairState, Person } from '../../../domain/records/pairState';
import { isMoodMessage } from '../../../store/dialogue/messageTexts';
import { chatPins } from '../../../store/dialogue/pins';
import { unreadChatCount } from '../../../store/dialogue/readMarks';
import { showMessages, visibleChatMessages } from '../../../store/dialogue/visibleMessages';
import type { Dialogue } from './dialogue';

/** The part of the dialogue that a phone asks for, and what it already has. */
export type PageRequest = {
  scope: ChatScope;
  /** The messages that the phone holds; none when it doesn't say. */
  held?: string[];
  /** The revision of the dialogue up to which it has them as they are here; 0 when that isn't known. */
  known: number;
};

export type CutPage = Pick<PairState, 'messages' | 'chatRead'> & {
  chatPage: ChatPage;
  /** What `known` is in the next request. */
  known: number;
};

const PAGE = 50;
const AROUND = 25;
const LONGEST_PAGE = 500;
/** Finding out whether a person sees a message takes a while, so it is asked for some at a time. */
const PORTION = 64;

/**
 * Cuts out what the phone gets to see of a dialogue.
 *
 * @param state the whole state as the one who asks has it
 */
export function cutPage(state: PairState, dialogue: Dialogue, request: PageRequest): CutPage {
  const { scope, held, known } = request;
  const tail = walk(state, dialogue.shown, dialogue.shown.length - 1, -1, PAGE).messages.reverse();
  const page = scope.query ? searchPage(state, dialogue, scope) : windowPage(state, dialogue, request);

  const sent = new Set([...page.messages, ...tail]);
  const { messages, pinned, unread, activities } = sortOut(state, dialogue, sent);
  const pins = chatPins({ ...state, messages: seenOf(state, pinned) });
  const chatPage: ChatPage = {
    scope,
    ids: page.messages.map(({ id }) => id),
    tail: tail.map(({ id }) => id),
    older: page.older,
    newer: page.newer,
    revision: dialogue.revision,
    ...(held?.length && { checkedIds: checkHeld(state, dialogue, held, sent) }),
    pins,
    pin: pins[0],
    pinCount: pins.length,
    outsideUnread: unreadChatCount({ ...state, messages: unread }),
    activityRefs: seenOf(state, activities).map(activityRef),
  };
  const marks = (person: Person): ReadMarks => {
    const all = state.chatRead[person];
    return Object.fromEntries(messages.flatMap(({ id }) => (all[id] ? [[id, all[id]]] : [])));
  };
  return {
    messages,
    chatRead: { me: marks('me'), partner: marks('partner') },
    chatPage,
    known: knownAfter(request, dialogue) ?? known,
  };
}

/** A page from elsewhere in the dialogue says nothing about the other messages that the phone holds. */
function knownAfter({ scope, held }: PageRequest, { revision }: Dialogue): number | undefined {
  if (!held) return 0;
  return scope.anchor || scope.query ? undefined : revision;
}

// --- Pages

type Page = { messages: ChatMessage[]; older: boolean; newer: boolean };

function windowPage(state: PairState, dialogue: Dialogue, { scope, held = [], known }: PageRequest): Page {
  const { shown } = dialogue;
  const anchor = scope.anchor ? shown.findLastIndex(({ id }) => id === scope.anchor) : -1;
  if (anchor >= 0) return pageAt(state, shown, anchor, scope.direction);
  const length = shown.length - firstOutdated(dialogue, held, known);
  return newestPage(state, shown, Math.min(Math.max(length, PAGE), LONGEST_PAGE));
}

/**
 * The place of the oldest message that the phone holds in an older form: a reaction was added, or an event was
 * written again. The page reaches back to it, since the phone would otherwise show the old form for good.
 */
function firstOutdated({ messages, written, shown }: Dialogue, held: string[], known: number): number {
  const ids = new Set(held);
  const outdated = new Set(messages.filter(({ id }, place) => (written[place] ?? 0) > known && ids.has(id)));
  const first = outdated.size > 0 ? shown.findIndex((message) => outdated.has(message)) : -1;
  return first < 0 ? shown.length : first;
}

function searchPage(state: PairState, { shown }: Dialogue, { query, anchor, direction }: ChatScope): Page {
  const found = new Set(visibleChatMessages(state, query).map(({ id }) => id));
  const matches = shown.filter(({ id }) => found.has(id));
  const place = anchor ? matches.findLastIndex(({ id }) => id === anchor) : -1;
  return place < 0 ? newestPage(state, matches, PAGE) : pageAt(state, matches, place, direction);
}

function newestPage(state: PairState, list: ChatMessage[], length: number): Page {
  const { messages, more } = walk(state, list, list.length - 1, -1, length);
  return { messages: messages.reverse(), older: more, newer: false };
}

/** The anchor is part of the page, or the phone couldn't join the two. */
function pageAt(
  state: PairState,
  list: ChatMessage[],
  anchor: number,
  direction?: ChatScope['direction'],
): Page {
  const length = (side: ChatScope['direction']) => (direction ? (direction === side ? PAGE : 0) : AROUND);
  const before = walk(state, list, anchor - 1, -1, length('older'));
  const after = walk(state, list, anchor + 1, 1, length('newer'));
  const self = seenOf(state, list.slice(anchor, anchor + 1));
  return {
    messages: [...before.messages.reverse(), ...self, ...after.messages],
    older: before.more,
    newer: after.more,
  };
}

/** The next messages in one direction that the person sees, and whether there are more. */
function walk(state: PairState, list: ChatMessage[], start: number, step: 1 | -1, length: number) {
  const found: ChatMessage[] = [];
  let place = start;
  while (found.length <= length && place >= 0 && place < list.length) {
    const portion =
      step > 0 ? list.slice(place, place + PORTION) : list.slice(Math.max(0, place - PORTION + 1), place + 1);
    const seen = seenOf(state, portion);
    found.push(...(step > 0 ? seen : seen.reverse()));
    place += step * PORTION;
  }
  return { messages: found.slice(0, length), more: found.length > length };
}

/** Those that the person sees, as they are stored: the phone itself knows how to show them. */
function seenOf(state: PairState, messages: ChatMessage[]): ChatMessage[] {
  if (messages.length === 0) return messages;
  const ids = new Set(showMessages({ ...state, messages }, () => true).map(({ id }) => id));
  return messages.filter(({ id }) => ids.has(id));
}

// --- What the phone has to know of the other messages

/** Goes through the whole dialogue once. */
function sortOut(state: PairState, { shown }: Dialogue, sent: Set<ChatMessage>) {
  const { activePerson } = state;
  const read = state.chatRead[activePerson];
  const messages: ChatMessage[] = [];
  const pinned: ChatMessage[] = [];
  const unread: ChatMessage[] = [];
  const activities: ChatMessage[] = [];
  for (const message of shown) {
    if (message.pinnedAt) pinned.push(message);
    if (sent.has(message)) {
      messages.push(message);
      continue;
    }
    if (isActivity(message)) activities.push(message);
    // Whose a mood is, its message tells only when it is shown.
    const mayBeNews = message.from !== activePerson || isMoodMessage(message);
    if (mayBeNews && read[message.id] !== notificationVersion(message)) unread.push(message);
  }
  return { messages, pinned, unread, activities };
}

const isActivity = ({ scenarioSessionId, invitation, forwardedFrom }: ChatMessage) =>
  !forwardedFrom && Boolean(scenarioSessionId || (invitation && invitation.status !== 'completed'));

function activityRef(message: ChatMessage): ActivityRef {
  const { id, scenarioSessionId, scenarioStepId, actor, systemEvent, createdAt, invitation } = message;
  return {
    id,
    session: scenarioSessionId,
    step: scenarioStepId,
    actor,
    updated: systemEvent?.updatedAt,
    at: createdAt,
    ...(invitation && { game: invitation.gameId, by: invitation.by }),
  };
}

/**
 * Of the messages that the phone holds those that it gets and those that are gone. It deletes what is listed
 * and not sent, so what merely lies outside the page isn't listed.
 */
function checkHeld(state: PairState, { shown }: Dialogue, held: string[], sent: Set<ChatMessage>): string[] {
  const ids = new Set(held);
  const outside = shown.filter((message) => ids.has(message.id) && !sent.has(message));
  const kept = new Set(seenOf(state, outside).map(({ id }) => id));
  return held.filter((id) => !kept.has(id));
}
