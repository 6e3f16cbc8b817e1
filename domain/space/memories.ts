import { addDays, dayStamp, formatLocal, localParts, noonOfDay } from '@/domain/base/localTime';
import { validDate } from '@/domain/calendar/calendarRules';
import { hasContent, hasMoreThanPictures } from '@/domain/dialogue/messageContent';
import { messagesNamed, placeOfMessage, withMessageAt } from '@/domain/dialogue/messages';
import { monthsOfDates } from '@/domain/language/months';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { Memory } from '@/domain/records/moments';
import type { DayStamp, PairState } from '@/domain/records/pairState';
import { isOfSavedMoment } from './savedMomentId';

/** All memories are shared. Those that were stored long ago may still be marked as private. */
export function normalizeSharedMemory(memory: Memory): Memory {
  return memory.visibility === 'shared' ? memory : { ...memory, visibility: 'shared' };
}

// --- The day of a memory, and the weeks of a month

/** The day that a written date such as "14 февраля 2024" names. */
function writtenDay(date: string): DayStamp | null {
  const [, day = '', month = '', year] = /^(\d{1,2})\s+([а-яё]+)\s+(\d{4})/.exec(date) ?? [];
  const number = monthsOfDates.indexOf(month) + 1;
  const stamp = `${year}-${String(number).padStart(2, '0')}-${day.padStart(2, '0')}`;
  return validDate(stamp) ? stamp : null;
}

/** The day of a memory, if it can be told: older ones have only a date written for people. */
export function memoryDay(memory: Pick<Memory, 'date' | 'isoDate' | 'createdAt'>): DayStamp | null {
  if (memory.isoDate && validDate(memory.isoDate)) return memory.isoDate;
  if (validDate(memory.date)) return memory.date;
  const date = memory.date.toLowerCase();
  if (date === 'сегодня') return memory.createdAt ? dayStamp(memory.createdAt) : null;
  return writtenDay(date);
}

/** "14 февраля 2024" */
export function momentDateLabel(day: DayStamp): string {
  const label = formatLocal(noonOfDay(day), { day: 'numeric', month: 'long', year: 'numeric' });
  return label.replace(/\sг\.$/, '');
}

/** The days of a month, such as "2024-02", in whole weeks from Monday on. Null stands for other months' days. */
export function calendarDays(month: string): (DayStamp | null)[] {
  const first = `${month}-01`;
  if (!validDate(first)) return [];
  const daysBefore = (localParts(noonOfDay(first)).weekday + 6) % 7;
  const days: (DayStamp | null)[] = Array(daysBefore).fill(null);
  for (let day = first; day.startsWith(`${month}-`); day = addDays(day, 1)) days.push(day);
  while (days.length % 7) days.push(null);
  return days;
}

// --- Making memories of the photos and drawings in the dialogue

/** A photo or drawing that one partner sent to the other. */
export function isMomentMessage(message: ChatMessage): boolean {
  if (message.from !== 'me' && message.from !== 'partner') return false;
  if (message.systemEvent || message.notificationFor) return false;
  return hasContent(message) && !hasMoreThanPictures(message) && !isOfSavedMoment(message.momentId);
}

export function memoryFromMessage(message: ChatMessage, id: string): Memory | null {
  const { imageKey, imageUri, drawing, createdAt } = message;
  if (!imageKey && !imageUri && !drawing) return null;
  const isoDate = Number.isFinite(createdAt) ? dayStamp(createdAt) : '';
  return {
    id,
    title: '',
    ...(isoDate && { isoDate }),
    date: isoDate ? momentDateLabel(isoDate) : 'Без даты',
    sourceMessageId: message.id,
    imageKey: imageKey || 'nature',
    ...(imageUri && { uri: imageUri }),
    ...(drawing && { drawing }),
    visibility: 'shared',
  };
}

export function sameMomentMedia(
  memory: Pick<Memory, 'drawing' | 'uri' | 'imageKey'>,
  message: Pick<ChatMessage, 'drawing' | 'imageUri' | 'imageKey'>,
): boolean {
  if (memory.drawing?.length || message.drawing?.length) {
    return memory.drawing?.join('\n') === message.drawing?.join('\n');
  }
  if (memory.uri || message.imageUri) return memory.uri === message.imageUri;
  return Boolean(memory.imageKey) && memory.imageKey === message.imageKey;
}

export function momentForMessage(
  state: Pick<PairState, 'memories'>,
  message: ChatMessage,
): Memory | undefined {
  return (
    state.memories.find(
      (memory) =>
        memory.sourceMessageId === message.id ||
        (memory.id === message.momentId && sameMomentMedia(memory, message)),
    ) ?? state.memories.find((memory) => !memory.sourceMessageId && sameMomentMedia(memory, message))
  );
}

/** Makes a memory of every photo and drawing that has none, and points its message to it. */
export function syncMomentMessages(state: PairState, ids?: ReadonlySet<string>): PairState {
  const excluded = new Set(state.momentExclusions);
  // The id of the memory that belongs to each message, so that not every message has to search through all memories.
  // The index is built only when a message with a `momentId` asks for it.
  let memoryIds: Map<string, string> | undefined;
  const memoryIdOf = (messageId: string) => {
    memoryIds ??= idsBySource(state.memories);
    return memoryIds.get(messageId);
  };

  let { memories } = state;
  let changed = false;
  const messages = state.messages.map((message) => {
    const { id, momentId } = message;
    if ((ids && !ids.has(id)) || !isMomentMessage(message)) return message;
    if (momentId && memoryIdOf(id) === momentId) return message;
    if (excluded.has(`message:${id}`) || (momentId && excluded.has(`moment:${momentId}`))) return message;

    let memory = momentForMessage({ memories }, message);
    if (!memory) {
      memory = newMemory(message, memories);
      if (!memory) return message;
      memories = [memory, ...memories];
      changed = true;
    }
    if (memory.id === momentId) return message;
    changed = true;
    return { ...message, momentId: memory.id };
  });
  return changed ? { ...state, memories, messages } : state;
}

function idsBySource(memories: Memory[]): Map<string, string> {
  const ids = new Map<string, string>();
  for (const { id, sourceMessageId } of memories) {
    if (sourceMessageId && !ids.has(sourceMessageId)) ids.set(sourceMessageId, id);
  }
  return ids;
}

const OF_MESSAGE = 'message-moment:';

/** The id of the message from which a memory was made, if the memory's id contains it. */
export const messageOfMemory = (id: string): string | undefined =>
  id.startsWith(OF_MESSAGE) ? id.slice(OF_MESSAGE.length) : undefined;

export const memoryOfMessage = (id: string) => OF_MESSAGE + id;

function newMemory(message: ChatMessage, memories: Memory[]): Memory | undefined {
  let id = message.momentId || memoryOfMessage(message.id);
  while (memories.some((memory) => memory.id === id)) id += ':photo';
  const memory = memoryFromMessage(message, id);
  if (!memory || message.from === 'system') return undefined;
  memory.owner = message.from;
  if (Number.isFinite(message.createdAt)) memory.createdAt = message.createdAt;
  return memory;
}

// --- Deleting a memory, and making it again from its message

const distinct = <T>(values: T[]): T[] => [...new Set(values)];

/** The photos stay in the dialogue, so `momentExclusions` keeps them from becoming memories again. */
export function removeMoments(state: PairState, memoryIds: string[]): PairState {
  const wanted = new Set(memoryIds);
  const removed = state.memories.filter(({ id }) => wanted.has(id));
  if (removed.length === 0) return state;
  const ids = new Set<unknown>(removed.map(({ id }) => id));
  const sources = new Set(removed.flatMap(({ sourceMessageId }) => sourceMessageId || []));
  const messages = messagesNamed(state.messages, ...ids, ...sources).filter(
    ({ id, momentId }) => ids.has(momentId) || sources.has(id),
  );
  return {
    ...state,
    memories: state.memories.filter(({ id }) => !ids.has(id)),
    momentExclusions: distinct([
      ...state.momentExclusions,
      ...removed.flatMap(({ id, sourceMessageId: source }) => [
        `moment:${id}`,
        ...(source ? [`message:${source}`] : []),
      ]),
      ...messages.map(({ id }) => `message:${id}`),
    ]),
  };
}

export const removeMoment = (state: PairState, memoryId: string): PairState =>
  removeMoments(state, [memoryId]);

export function restoreMomentExclusions(value: unknown): string[] {
  if (!Array.isArray(value)) return [];
  return distinct(value.filter((entry) => typeof entry === 'string' && /^(?:message|moment):./s.test(entry)));
}

export function restoreMomentFromMessage(state: PairState, messageId: string): PairState {
  const place = placeOfMessage(state, messageId);
  const message = state.messages[place];
  if (!message || !isMomentMessage(message)) return state;
  const lifted = [`message:${messageId}`, message.momentId && `moment:${message.momentId}`];
  const momentExclusions = state.momentExclusions.filter((entry) => !lifted.includes(entry));
  const shrank = momentExclusions.length < state.momentExclusions.length;
  const lifting = shrank ? { ...state, momentExclusions } : state;
  const {
    memories,
    messages: [synced = message],
  } = syncMomentMessages({ ...lifting, messages: [message] });
  const restored = memories === lifting.memories ? lifting : { ...lifting, memories };
  return synced === message ? restored : withMessageAt(restored, place, synced);
}
