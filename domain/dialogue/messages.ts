import { withItem, withItemAt } from '@/domain/base/copies';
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

// --- Finding

export const messageOf = (state: Dialogue, id: string): ChatMessage | undefined =>
  state.messages[placeOfMessage(state, id)];

/** -1 when there is none. From the end, where what is looked for nearly always is. */
export function placeOfMessage({ messages }: Dialogue, id: string): number {
  return mayHold(messages, id) ? messages.findLastIndex((message) => message.id === id) : -1;
}

/** The first message that stands for an event, or -1. */
export function placeOfEvent({ messages }: Dialogue, key: string): number {
  return messages.findIndex((message) => message.from === 'system' && dialogueEventKey(message) === key);
}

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
  const ids = known.get(state.messages);
  const messages = withItem(state.messages, message);
  if (ids) {
    const added = messages === state.messages ? ids.added : new Set(ids.added);
    known.set(messages, { ...ids, added: added.add(message.id) });
  }
  return { ...state, messages };
}

/** Another version of the message at a place. It keeps its id. */
export function withMessageAt<State extends Dialogue>(
  state: State,
  place: number,
  message: ChatMessage,
): State {
  const ids = known.get(state.messages);
  const messages = withItemAt(state.messages, place, message);
  if (ids) known.set(messages, ids);
  return { ...state, messages };
}
