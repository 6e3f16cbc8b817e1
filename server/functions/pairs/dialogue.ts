import { dialogueEventKey, dialogueMessages, isDialogueEvent } from '../../../domain/dialogueEvents';
import type { ChatMessage } from '../../../domain/records/dialogue';

/**
 * The dialogue of a pair with what the server has to know about each message. It may have many thousands, so
 * it is carried on from change to change instead of being worked out anew. The lists run side by side.
 */
export type Dialogue = {
  messages: ChatMessage[];
  /** Where each is stored. Rises along the dialogue. */
  positions: number[];
  /** The revision of the pair at which each last changed. */
  written: number[];
  /** The revision of the last change of all, deletions included. */
  revision: number;
  /** Those that the dialogue shows at all: of several about one event only the one that knows most. */
  shown: ChatMessage[];
};

export function readDialogue(
  messages: ChatMessage[],
  positions: number[],
  written: number[],
  revision: number,
): Dialogue {
  return { messages, positions, written, revision, shown: dialogueMessages(messages) };
}

export type DialogueChange = {
  dialogue: Dialogue;
  /** Places in the new lists that have to be stored. */
  stored: number[];
  /** Positions that are no longer taken. */
  freed: number[];
};

/** Takes over what the reducer has made of the messages. It replaces only what it changes. */
export function changeDialogue(before: Dialogue, messages: ChatMessage[], revision: number): DialogueChange {
  const old = before.messages;
  if (messages === old) return { dialogue: before, stored: [], freed: [] };
  let start = 0;
  while (start < old.length && start < messages.length && old[start] === messages[start]) start += 1;
  let same = 0;
  const most = Math.min(old.length, messages.length) - start;
  while (same < most && old[old.length - 1 - same] === messages[messages.length - 1 - same]) same += 1;
  const oldEnd = old.length - same;
  const end = messages.length - same;

  const known = new Map<string, number>();
  for (let place = start; place < oldEnd; place += 1) known.set(old[place]?.id ?? '', place);

  const positions = before.positions.slice(0, start);
  const written = before.written.slice(0, start);
  const stored: number[] = [];
  let last = positions[start - 1] ?? 0;
  for (let place = start; place < messages.length; place += 1) {
    const message = messages[place] as ChatMessage;
    const oldPlace = place < end ? known.get(message.id) : place - messages.length + old.length;
    const oldPosition = oldPlace === undefined ? 0 : (before.positions[oldPlace] ?? 0);
    const unchanged = oldPlace !== undefined && old[oldPlace] === message;
    // Whoever comes too early for the place that it had, and whoever is new, is put right behind the last one.
    const position = oldPosition > last ? oldPosition : last + 1;
    if (!unchanged || position !== oldPosition) stored.push(place);
    positions.push(position);
    written.push(unchanged ? (before.written[oldPlace] ?? revision) : revision);
    last = position;
  }

  const taken = new Set(positions.slice(start));
  const freed = before.positions.slice(start).filter((position) => !taken.has(position));
  const removed = old.slice(start, oldEnd);
  const added = messages.slice(start, end);
  const shown = shownAfter(before.shown, removed, added, same === 0) ?? dialogueMessages(messages);
  return { dialogue: { messages, positions, written, revision, shown }, stored, freed };
}

/** What is shown after a change of messages that stand for themselves. Null when events are involved. */
function shownAfter(
  shown: ChatMessage[],
  removed: ChatMessage[],
  added: ChatMessage[],
  atEnd: boolean,
): ChatMessage[] | null {
  const plain = (message: ChatMessage) => dialogueEventKey(message) === null && isDialogueEvent(message);
  if (![...removed, ...added].every(plain)) return null;
  if (removed.length === 0 && atEnd) return shown.concat(added);
  if (removed.length !== added.length) return null;
  const next = shown.slice();
  removed.forEach((message, index) => {
    next[next.lastIndexOf(message)] = added[index] as ChatMessage;
  });
  return next;
}
