import { uptime } from '@/domain/base/clocks';

export type NoticeKind = 'error' | 'success' | 'info';

export type NoticeAction = { label: string; onPress: () => void };

export type Notice = {
  /** Rises with every accepted notice, and is never used again. */
  id: number;
  /** Two notices with the same key never stand in the queue together. */
  key: string;
  text: string;
  kind: NoticeKind;
  /** How long it stays, in ms, once it is shown in the foreground. */
  duration: number;
  createdAt: number;
  action?: NoticeAction;
  /** The keys that it had before `reword` changed its text. */
  earlierKeys?: string[];
};

export type NoticeOptions = Partial<Pick<Notice, 'key' | 'kind' | 'duration' | 'action'>>;

export type NoticeQueue = ReturnType<typeof createNoticeQueue>;

/** Notices with these texts are left out, since people see the result on the screen. */
const SELF_EVIDENT = new Set([
  'Запись сохранена.',
  'Желание сохранено.',
  'Ответ сохранён.',
  'Профиль обновлён',
  'Профиль обновлён.',
  'Напоминание сохранено.',
]);

const ERROR_WORDS = /не удалось|ошибк|неверн|нет доступа|не получилось|запрещ/i;
const SUCCESS_WORDS = /скопирован|отправлен|подключ|удалён|удалена/i;

const LONGEST = 4;

/** A notice that has waited for longer than this, in ms, is dropped: nobody remembers what it is about. */
export const STALE_AFTER = 15_000;

/**
 * The messages of the whole application, one at a time: the first in the list is the one that shows, the others
 * wait behind it.
 */
export function createNoticeQueue(clock: () => number = uptime) {
  let notices: Notice[] = [];
  let lastId = 0;
  let scopeKey = '';
  const listeners = new Set<() => void>();

  const change = (next: Notice[]) => {
    notices = next;
    for (const listener of [...listeners]) listener();
  };
  const withoutStale = () =>
    notices.filter((notice, index) => index === 0 || clock() - notice.createdAt < STALE_AFTER);

  return {
    subscribe(listener: () => void): () => void {
      listeners.add(listener);
      return () => {
        listeners.delete(listener);
      };
    },

    /** The notice to show. */
    snapshot: (): Notice | null => notices[0] ?? null,

    pending: (): Notice[] => notices.slice(1),

    push(rawText: string, options: NoticeOptions = {}): void {
      const text = rawText.trim();
      if (!text || SELF_EVIDENT.has(text)) return;
      notices = withoutStale();
      const key = options.key || text;
      if (notices.some((notice) => notice.key === key)) return;

      lastId += 1;
      const notice: Notice = {
        id: lastId,
        key,
        text,
        kind: options.kind ?? kindOf(text),
        duration: options.duration ?? (options.action ? 6000 : 3000),
        createdAt: clock(),
        action: options.action,
      };
      // A full queue drops the notice that has waited longest, and never the one that shows.
      const kept = notices.length < LONGEST ? notices : notices.filter((_, index) => index !== 1);
      change([...kept, notice]);
    },

    /**
     * Changes the text of a notice, for instance when the message that was being sent has arrived. With its new words it
     * stays as long as a new notice. It is also found by the text that it had before, unless it tells of a failure now.
     *
     * @param key of the notice; usually that is its text
     * @returns whether the notice is still in the queue
     */
    reword(key: string, text: string): boolean {
      const told =
        notices.find((notice) => notice.key === key) ??
        notices.find(({ kind, earlierKeys }) => kind !== 'error' && earlierKeys?.includes(key));
      if (!told) return false;
      if (told.key === text) return true;
      const earlierKeys = [...(told.earlierKeys ?? []), told.key];
      const reworded = { ...told, key: text, text, kind: kindOf(text), createdAt: clock(), earlierKeys };
      const others = notices.filter((notice) => notice.key !== text);
      change(others.map((notice) => (notice === told ? reworded : notice)));
      return true;
    },

    /** Removes the notice that shows, if it has this id. A late timer or a second tap may name an earlier notice. */
    dismiss(id: number): void {
      if (notices[0]?.id === id) change(withoutStale().slice(1));
    },

    /** Forgets all notices when `key` changes, which names the person and their pair. */
    scope(key: string): void {
      if (key === scopeKey) return;
      scopeKey = key;
      change([]);
    },
  };
}

function kindOf(text: string): NoticeKind {
  if (ERROR_WORDS.test(text)) return 'error';
  return SUCCESS_WORDS.test(text) ? 'success' : 'info';
}

/** Whether a released drag (points, and points per millisecond) throws the notice away. */
export function dismissNoticeGesture(dx: number, dy: number, vx: number, vy: number): boolean {
  const flicked = (distance: number, speed: number) => Math.abs(distance) > 18 && Math.abs(speed) > 0.65;
  return Math.abs(dx) >= 60 || Math.abs(dy) >= 48 || flicked(dx, vx) || flicked(dy, vy);
}
