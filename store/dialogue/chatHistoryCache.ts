import { fields, isRecord, isText, oneOf } from '@/domain/base/shapes';
import type { ChatMessage, ReadMarks } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';

/**
 * The device's own copy of the newest messages, so that the dialogue opens at once and without a connection.
 * It is only ever a copy: whatever goes wrong with it, the server sends the messages again.
 */
export type ChatCache = {
  version: 1;
  /** User, pair and person, joined by colons. */
  owner: string;
  /** The dialogue's revision at which the copy was made. */
  revision: number;
  /** Oldest first. */
  ids: string[];
  /** The messages with these ids, in the same order. */
  messages: ChatMessage[];
  chatRead: Record<Person, ReadMarks>;
  /** There are messages before the first one. */
  older: boolean;
};

export type ChatStorage = {
  getItem(key: string): Promise<string | null | undefined>;
  setItem(key: string, text: string): Promise<unknown>;
};

export type ChatHistoryCache = {
  /** Reads the stored copy. To be called before the first `save`. */
  load(): Promise<ChatCache | undefined>;
  /** Copies the newest messages of the state that the screen shows. They are written a moment later. */
  save(state: PairState): void;
  flush(): void;
};

export const CHAT_CACHE_LIMIT = 500;
/** In characters. Reading a longer copy would hold up the start of the application. */
const LONGEST_COPY = 2_000_000;
/** A debounce: of states that follow each other quickly only the last is written. */
const WRITE_DELAY = 250;

export const chatCacheKey = (owner: string) => `kernomo-chat-history-v1:${owner}`;

export function createChatHistoryCache(storage: ChatStorage, owner: string): ChatHistoryCache {
  const key = chatCacheKey(owner);
  let current: ChatCache | undefined;
  let loading: Promise<ChatCache | undefined> | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let lastWrite: Promise<unknown> = Promise.resolve();

  const read = async () => {
    const stored = parseChatCache(await storage.getItem(key), owner);
    // If `save` was called while the copy was being read, its messages are newer.
    current ??= stored;
    return stored;
  };
  const flush = () => {
    clearTimeout(timer);
    timer = undefined;
    if (!current) return;
    const text = JSON.stringify(current);
    // One after the other, or an older copy could land last.
    lastWrite = lastWrite.then(() => storage.setItem(key, text)).catch(() => {});
  };
  return {
    load() {
      loading ??= read().catch(() => undefined);
      return loading;
    },
    save(state) {
      const value = chatCacheValue(owner, state);
      if (!value) return;
      current = value;
      clearTimeout(timer);
      timer = setTimeout(flush, WRITE_DELAY);
    },
    flush,
  };
}

/**
 * The newest messages of a state, in the form in which the device keeps them. None while the state holds the results of
 * a search, or a part of the dialogue that ends before the newest message.
 */
export function chatCacheValue(owner: string, state: PairState): ChatCache | undefined {
  const { chatPage: page, chatRead } = state;
  if (!page || page.newer || page.scope.query) return undefined;
  const byId = new Map(state.messages.map((message) => [message.id, message]));

  const copyOf = (ids: string[]): ChatCache => {
    const marksOf = (person: Person): ReadMarks => {
      const marks = ids.map((id) => [id, chatRead[person][id]]);
      return Object.fromEntries(marks.filter(([, version]) => typeof version === 'string'));
    };
    return {
      version: 1,
      owner,
      revision: page.revision,
      ids,
      messages: ids.flatMap((id) => byId.get(id) ?? []),
      chatRead: { me: marksOf('me'), partner: marksOf('partner') },
      older: page.older || ids.length < page.ids.length,
    };
  };
  let copy = copyOf(page.ids.filter((id) => byId.has(id)).slice(-CHAT_CACHE_LIMIT));
  while (copy.ids.length > 0 && JSON.stringify(copy).length > LONGEST_COPY) {
    copy = copyOf(copy.ids.slice(Math.ceil(copy.ids.length / 4)));
  }
  return copy;
}

const isMessage = fields<Pick<ChatMessage, 'id' | 'text' | 'time' | 'from'>>({
  id: isText,
  text: isText,
  time: isText,
  from: oneOf('me', 'partner', 'system'),
});

/** Parses a stored copy. Nothing if it is damaged or belongs to another owner. */
export function parseChatCache(text: string | null | undefined, owner: string): ChatCache | undefined {
  if (!text || text.length > LONGEST_COPY) return undefined;
  let copy: unknown;
  try {
    copy = JSON.parse(text);
  } catch {
    return undefined;
  }
  return isCopy(copy) && copy.owner === owner ? copy : undefined;
}

function isCopy(value: unknown): value is ChatCache {
  if (!isRecord(value)) return false;
  const { version, revision, ids, messages, chatRead } = value;
  return (
    version === 1 &&
    Number.isSafeInteger(revision) &&
    Number(revision) >= 0 &&
    Array.isArray(ids) &&
    Array.isArray(messages) &&
    ids.length <= CHAT_CACHE_LIMIT &&
    new Set(ids).size === ids.length &&
    messages.length === ids.length &&
    messages.every((message, place) => isMessage(message) && message.id === ids[place]) &&
    isRecord(chatRead) &&
    isRecord(chatRead.me) &&
    isRecord(chatRead.partner)
  );
}
