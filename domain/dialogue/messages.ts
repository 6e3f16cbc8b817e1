import { withItem, withItemAt, withoutItemAt } from '@/domain/base/copies';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';

/**
 * The one place that looks up messages and changes them. The dialogue holds years, and whoever types may not
 * feel that.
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

// --- A part of a dialogue

/**
 * A server doesn't read ten years to add a message. It puts the part that it has in the place of the dialogue, and
 * this module looks into it once the server has made sure that what is looked for isn't elsewhere. Any other look
 * at a part ends in `needAll`, so that nobody takes it for the whole.
 */
export type DialogueSource = {
  /** Returns when all messages that go by one of these names are in the part, and throws otherwise. */
  needNamed: (names: string[]) => void;
  /** The same for the last so many. */
  needNewest: (count: number) => void;
  needAll: () => never;
};

const parts = new WeakMap<ChatMessage[], { held: ChatMessage[]; source: DialogueSource }>();

/**
 * @param held in the order of the dialogue. Those that somebody hasn't read are always among them, and so are those
 * that are unsettled. Of several about one event there are all or none.
 */
export function partOfDialogue(held: ChatMessage[], source: DialogueSource): ChatMessage[] {
  const { needAll } = source;
  const part = new Proxy(held, {
    // A place comes from this module.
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

/** The messages that are there, for whoever wants no others. */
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

/** What a message can be looked for by. The server stores these, too: a change needs another `layout` there. */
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

/** The name of all messages that tell of somebody's moods. */
export const moodsOf = (person: string) => `moods:${person}`;

// --- Finding

export const messageOf = (state: Dialogue, id: string): ChatMessage | undefined =>
  state.messages[placeOfMessage(state, id)];

/** -1 when there is none. From the end, where what is looked for nearly always is. */
export const placeOfMessage = ({ messages }: Dialogue, id: string): number =>
  placeIn(messages, id, (held) =>
    mayHold(held, id) ? held.findLastIndex((message) => message.id === id) : -1,
  );

/** The first message that stands for an event, or -1. */
export const placeOfEvent = ({ messages }: Dialogue, key: string): number =>
  placeIn(messages, key, (held) =>
    held.findIndex((message) => message.from === 'system' && dialogueEventKey(message) === key),
  );

function placeIn(messages: ChatMessage[], name: unknown, find: (held: ChatMessage[]) => number): number {
  const place = find(heldMessages(messages));
  if (place < 0) messagesNamed(messages, name);
  return place;
}

/** Messages among which are all that go by one of these names. */
export function messagesNamed(messages: ChatMessage[], ...names: unknown[]): ChatMessage[] {
  const part = parts.get(messages);
  part?.source.needNamed(names.filter((name) => typeof name === 'string'));
  return part?.held ?? messages;
}

/** Whether something may still happen to it without being named: somebody is invited or asked, or wishes come true. */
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
 * Every new message is looked for, since it may have been sent before, and nearly none has. The last characters
 * of all ids, kept side by side as numbers, tell this many times as fast as the messages themselves.
 */
type Ids = {
  ends: Int32Array;
  /** Since the ends were written down. */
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
  // Actions name messages, and may name none.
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

// --- Changing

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

/** Another version of the message at a place. It keeps its id. */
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
