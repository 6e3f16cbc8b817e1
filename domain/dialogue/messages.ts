import { withItem, withItemAt, withoutItemAt } from '@/domain/base/copies';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';

/**
 * All code looks up and changes messages by the functions of this file. They are quick also with the messages of ten
 * years.
 */

type Dialogue = Pick<PairState, 'messages'>;

export const moodProposalKey = (id: string) => `mood-proposal:${id}`;

/** Which event a message stands for. Messages from before `systemEvent` are known by what they link to. */
export function dialogueEventKey(message: ChatMessage): string | null {
  if (message.from !== 'system' || message.forwardedFrom) return null;
  if (message.systemEvent) return message.systemEvent.key;
  if (message.scenarioSessionId) {
    return ['scenario', message.scenarioSessionId, message.scenarioStepId].filter(Boolean).join(':');
  }
  if (message.checkinSessionId) return `checkin:${message.checkinSessionId}`;
  if (message.moodProposalId) return moodProposalKey(message.moodProposalId);
  if (message.invitation) return `invite:${message.id}`;
  return null;
}

// --- Dialogues of which the server has read only a part

/**
 * To add a message, the server doesn't read ten years of them: it gives the state only a part of the list, as a
 * `Proxy`. When the functions of this file need messages that aren't in the part, they call `needNamed` or
 * `needNewest`, and the server reads these. If any other code reads the list, `needAll` is called, and the server reads
 * all messages.
 */
export type DialogueSource = {
  /** Returns when the part has all messages to which `namesOf` gives one of these names, and throws otherwise. */
  needNamed: (names: string[]) => void;
  /** The same for the newest `count` messages. */
  needNewest: (count: number) => void;
  needAll: () => never;
};

const parts = new WeakMap<ChatMessage[], { held: ChatMessage[]; source: DialogueSource }>();

/**
 * Makes a list that stands in for all messages of a dialogue while the server has read only some of them.
 *
 * @param held the messages read so far, in the order of the dialogue. All unread messages have to be among them, and
 * all that `isUnsettled` finds. Of several messages about one event, either all are there or none.
 */
export function partOfDialogue(held: ChatMessage[], source: DialogueSource): ChatMessage[] {
  const { needAll } = source;
  const part = new Proxy(held, {
    // Reading by index needs no other messages: the index comes from a search in `held`.
    get: (list, key) => (/^-?\d+$/.test(String(key)) ? list[Number(key)] : needAll()),
    has: needAll,
    ownKeys: needAll,
    getOwnPropertyDescriptor: needAll,
    getPrototypeOf: needAll,
  });
  parts.set(part, { held, source });
  return part;
}

export const sourceOf = (messages: ChatMessage[]): DialogueSource | undefined => parts.get(messages)?.source;

/** The messages at hand, which may be a part of the dialogue, for callers that need no others. */
export const heldMessages = (messages: ChatMessage[]): ChatMessage[] => parts.get(messages)?.held ?? messages;

function withHeld<State extends Dialogue>(
  state: State,
  change: (held: ChatMessage[]) => ChatMessage[],
): State {
  const part = parts.get(state.messages);
  const held = part?.held ?? state.messages;
  const changed = change(held);
  if (changed === held) return { ...state };
  return { ...state, messages: part ? partOfDialogue(changed, part.source) : changed };
}

/**
 * The names by which a message can be looked for. The server stores them beside the message. If you change what this
 * returns, raise `layout` in `carryOver.ts`: then the server also renews the names of messages that are already stored.
 */
export function namesOf(message: ChatMessage): string[] {
  const { id, scenarioSessionId, momentId, eventKind, targetId, systemEvent, actor } = message;
  const names = [
    id,
    dialogueEventKey(message),
    scenarioSessionId,
    momentId,
    eventKind === 'note' && targetId,
    systemEvent?.kind === 'mood' && moodsOf(String(actor)),
  ];
  return [...new Set(names.filter((name) => typeof name === 'string'))];
}

/** The name by which all messages about somebody's moods are found. */
export const moodsOf = (person: string) => `moods:${person}`;

// --- Finding messages

export const messageOf = (state: Dialogue, id: string): ChatMessage | undefined =>
  state.messages[placeOfMessage(state, id)];

/** The index of a message, or -1. Searches from the end, where it nearly always is. */
export const placeOfMessage = ({ messages }: Dialogue, id: string): number =>
  placeIn(messages, id, (held) =>
    mayHold(held, id) ? held.findLastIndex((message) => message.id === id) : -1,
  );

/** The index of the first message that stands for an event, or -1. */
export const placeOfEvent = ({ messages }: Dialogue, key: string): number =>
  placeIn(messages, key, (held) =>
    held.findIndex((message) => message.from === 'system' && dialogueEventKey(message) === key),
  );

function placeIn(messages: ChatMessage[], name: unknown, find: (held: ChatMessage[]) => number): number {
  const place = find(heldMessages(messages));
  if (place < 0) messagesNamed(messages, name);
  return place;
}

/**
 * A list with at least all messages that have one of these names. A name is a message's id, the key of its event or
 * another text by which `namesOf` lets it be found.
 */
export function messagesNamed(messages: ChatMessage[], ...names: unknown[]): ChatMessage[] {
  const part = parts.get(messages);
  part?.source.needNamed(names.filter((name) => typeof name === 'string'));
  return part?.held ?? messages;
}

/**
 * Whether an action may change this message without naming its id. That is so for unfinished invitations and requests,
 * and for messages that sum up new wishes.
 */
export const isUnsettled = ({ invitation, systemEvent, wishDigest }: ChatMessage): boolean =>
  Boolean(invitation && invitation.status !== 'completed') ||
  systemEvent?.status === 'pending' ||
  Boolean(wishDigest);

export function newestMessages({ messages }: Dialogue, count: number): ChatMessage[] {
  parts.get(messages)?.source.needNewest(count);
  return heldMessages(messages).slice(-count);
}

export const unsettledMessages = ({ messages }: Dialogue): ChatMessage[] =>
  heldMessages(messages).filter(isUnsettled);

/**
 * Like a Bloom filter, tells quickly that the id of a new message isn't in a list yet: it has the last four characters
 * of every id, packed into a number.
 */
type Ids = {
  ends: Int32Array;
  /** Ids that came after `ends` was built. */
  added: Set<string>;
};

const known = new WeakMap<ChatMessage[], Ids>();

const endOf = (id: string): number => {
  const last = id.length - 1;
  return (
    (id.charCodeAt(last) << 24) ^
    (id.charCodeAt(last - 1) << 16) ^
    (id.charCodeAt(last - 2) << 8) ^
    id.charCodeAt(last - 3)
  );
};

/** False only when the id is certainly not there. */
function mayHold(messages: ChatMessage[], id: unknown): boolean {
  // Ids come from actions, which may hold anything.
  if (typeof id !== 'string') return false;
  let ids = known.get(messages);
  if (!ids) {
    const ends = new Int32Array(messages.length);
    for (const [place, message] of messages.entries()) ends[place] = endOf(message.id);
    ids = { ends, added: new Set() };
    known.set(messages, ids);
  }
  return ids.added.has(id) || ids.ends.includes(endOf(id));
}

// --- Adding, replacing and removing messages

export function withMessage<State extends Dialogue>(state: State, message: ChatMessage): State {
  return withHeld(state, (held) => {
    const ids = known.get(held);
    const messages = withItem(held, message);
    if (ids) {
      const added = messages === held ? ids.added : new Set(ids.added);
      known.set(messages, { ...ids, added: added.add(message.id) });
    }
    return messages;
  });
}

/** Replaces the message at a place by another version of it, which must have the same id. */
export function withMessageAt<State extends Dialogue>(
  state: State,
  place: number,
  message: ChatMessage,
): State {
  return withHeld(state, (held) => {
    const ids = known.get(held);
    const messages = withItemAt(held, place, message);
    if (ids) known.set(messages, ids);
    return messages;
  });
}

export const withoutMessageAt = <State extends Dialogue>(state: State, place: number): State =>
  withHeld(state, (held) => withoutItemAt(held, place));

/**
 * Removes messages. On the server, the state may have only some messages of the dialogue: callers make sure that those
 * to be removed are among them.
 */
export const withoutHeld = <State extends Dialogue>(
  state: State,
  isGone: (message: ChatMessage) => boolean,
): State => withHeld(state, (held) => held.filter((message) => !isGone(message)));
