import { retryDelay } from '@/cloud/client/retryDelay';
import { hasLocalMedia } from '@/cloud/media/localAddresses';
import type { ActionOf, StoreAction } from '@/store/actions';
import { syncDependsOn } from '@/store/resources';
import { afterFlush } from './flushEnd';
import {
  forgiveOldRefusals,
  isHopeless,
  isOutage,
  isPermanent,
  nextItem,
  type OutboxItem,
  type SyncPhase,
  type SyncStatus,
  withMoves,
} from './outboxItems';
import { type OutboxStorage, outboxStorage } from './outboxStorage';
import { hasOwnPlace, settleSuperseded } from './superseded';
import { createUploadLane } from './uploadLane';

export type SyncQueueConfig<Confirmed> = {
  /** Of the queue in the storage: one for each user and pair. */
  key: string;
  storage: OutboxStorage;
  /** What the server has. */
  read(signal: AbortSignal): Promise<Confirmed>;
  /** The action with its photos and recordings on the server; the same one when it has none. */
  upload(action: StoreAction): Promise<StoreAction>;
  send(id: string, action: StoreAction): Promise<Confirmed>;
  /** A new random id. */
  id(): string;
  /** Takes over what the server has confirmed. */
  base(confirmed: Confirmed): void;
  /** Called at once with every change. The items are the queue's own: only to be read. */
  changed(items: OutboxItem[], status: SyncStatus): void;
  /** Hears of refusals by their code, and of outages as "SYNC_RETRY". */
  report?(code: string): void;
};

export type SyncQueue = {
  /** Reads what an earlier run has left and begins to send it. Fails when that cannot be read. */
  start(): Promise<void>;
  /**
   * Moves of a game on one phone are held back until `checkpoint`, which releases them all, or until
   * something that depends on them.
   */
  enqueue(action: StoreAction, checkpoint?: boolean): void;
  /** Sends what can go, and reads when there was nothing. */
  flush(reread?: boolean): Promise<void>;
  /** Asks the server what is new. Ends once it has answered, however long the connection is away. */
  ask(): Promise<void>;
  /** Sends the moves that are held back. */
  flushGames(): void;
  /** The person's own wish: everything that was refused is tried again. */
  retry(): Promise<void>;
  /** The person gives up what was refused for good. */
  discard(id: string): Promise<void>;
  /** The connection may be back. */
  recover(): void;
  stop(): void;
};

type Moves = ActionOf<'LOCAL_GAME_ACTIONS'>;
type Waiting = { resolve(outcome: Promise<void>): void; reject(error: Error): void };

/** One of these is enough, whatever its time. */
const ticks = new Set<StoreAction['type']>(['DAILY_TASK_TICK', 'CALENDAR_TICK']);

const WRITE_FAILED = 'OUTBOX_WRITE_FAILED';

/**
 * The queue of all that this device has done and the server has not confirmed yet. An item leaves it only
 * when the server has answered and the shorter queue is written, so that nothing is lost when the phone goes
 * off at any moment; what is then sent twice has the same id.
 */
export function createSyncQueue<Confirmed>(config: SyncQueueConfig<Confirmed>): SyncQueue {
  const stored = outboxStorage(config.storage, config.key);
  let items: OutboxItem[] = [];
  /** On their way out: still shown, and no longer written. */
  let leaving: readonly OutboxItem[] = [];
  /** Ids of moves that nobody sends yet. */
  const held = new Set<string>();
  /** Ids of what the person has had sent once more. */
  const retried = new Set<string>();
  /** Ids of what the server may have, though nobody has heard so. */
  const maybeSent = new Set<string>();
  const lane = createUploadLane(config.upload, () => void flush(false));
  const waits = (item: OutboxItem) => held.has(item.id) || lane.waits(item);
  const isSendable = () => nextItem(items, (item) => item.error !== undefined || waits(item)) !== undefined;

  let started = false;
  let stopped = false;
  /** Nothing is sent until a timer, the person or the returned connection ends this. */
  let offline = false;
  /** The running flush. */
  let running: Promise<void> | undefined;
  let reading: AbortController | undefined;
  let reread = false;
  let restart = false;
  const waiting: Waiting[] = [];
  /** Wait for an answer to a question that is still to be asked. */
  let asking: (() => void)[] = [];

  let timer: ReturnType<typeof setTimeout> | undefined;
  let attempts = 0;

  let phase: SyncPhase = 'ready';
  let code: string | undefined;
  let failed = false;
  let unread = false;
  /** The running flush follows a failure. */
  let retrying = false;

  function publish(): void {
    if (stopped) return;
    const again = running !== undefined && retrying;
    config.changed([...items], {
      phase,
      pending: items.length,
      code,
      failed,
      retrying: again && phase !== 'offline' && phase !== 'storage',
      recovering: again && phase === 'sending' && isOutage(code),
      ...(unread && { unread }),
    });
  }

  async function write(): Promise<void> {
    // The next queue may have read by now what this one has left.
    if (stopped) return;
    await stored.write(leaving.length ? items.filter((item) => !leaving.includes(item)) : items.slice());
    publish();
  }

  /** `then` runs before anybody can see the queue without them. */
  async function remove(gone: readonly OutboxItem[], then?: () => void): Promise<void> {
    leaving = gone;
    try {
      await write();
      items = items.filter((item) => !gone.includes(item));
      then?.();
    } finally {
      leaving = [];
    }
  }

  async function drop(given: readonly OutboxItem[]): Promise<void> {
    await stored.archive(given);
    letGo(
      given,
      items.filter((item) => !given.includes(item)),
    );
  }

  /** With the last refusal its alarm ends, too. */
  function letGo(gone: readonly OutboxItem[], left: OutboxItem[]): void {
    items = left;
    for (const { id } of gone) lane.forget(id);
    if (phase !== 'blocked' || unread || items.some(({ error }) => error !== undefined)) return;
    phase = 'ready';
    failed = false;
    code = undefined;
  }

  /** Lets go of what the person has corrected or deleted before the server took it. */
  async function tidy(): Promise<void> {
    const archived = new Set<OutboxItem>();
    while (!stopped) {
      const settled = settleSuperseded(
        items,
        ({ id, action }) => hasLocalMedia(action) || !maybeSent.has(id),
      );
      if (!settled) return;
      const news = settled.gone.filter((item) => !archived.has(item));
      if (!news.length) {
        letGo(settled.gone, settled.left);
        return;
      }
      await stored.archive(news);
      for (const item of news) archived.add(item);
    }
  }

  function retryLater(): void {
    if (stopped || timer) return;
    timer = setTimeout(() => {
      timer = undefined;
      offline = false;
      void flush();
    }, retryDelay(attempts));
    attempts += 1;
  }

  /** The ways in which a flush stops before its end, or an action cannot be kept. */
  function giveUp(reason: 'offline' | 'storage'): void {
    phase = reason;
    if (reason === 'storage') code = WRITE_FAILED;
    publish();
    retryLater();
  }

  // Flushing

  async function flush(again = true): Promise<void> {
    if (!started || stopped) return;
    if (running) {
      reread ||= again;
      return;
    }
    running = run();
    await running;
  }

  async function run(): Promise<void> {
    try {
      await sendAndRead();
    } catch {
      failed = true;
      phase = offline ? 'offline' : 'blocked';
      retryLater();
    }
    running = undefined;
    retrying = false;
    publish();
    goOn();
  }

  function goOn(): void {
    const next = afterFlush({
      stopped,
      phase,
      retryWaits: waiting.length > 0,
      restart,
      reread,
      sendable: isSendable(),
    });
    if (next === 'retry') {
      const outcome = retry();
      for (const { resolve } of waiting.splice(0)) resolve(outcome);
      return;
    }
    if (next === 'restart') {
      restart = false;
      offline = false;
    } else reread = false;
    if (next !== 'rest') void flush();
  }

  async function sendAndRead(): Promise<void> {
    try {
      await tidy();
      await write();
    } catch {
      failed = true;
      return giveUp('storage');
    }
    if (offline) return giveUp('offline');
    clearTimeout(timer);
    timer = undefined;
    retrying = failed;
    phase = 'sending';
    publish();

    const tried = new Set<string>();
    let sent = false;
    while (!stopped && !offline) {
      const item = nextItem(items, (each) => tried.has(each.id) || waits(each));
      if (!item) break;
      tried.add(item.id);
      if (item.error) {
        retrying = true;
        publish();
      }
      const outcome = await sendItem(item);
      if (outcome === 'ended') return;
      sent ||= outcome === 'sent';
    }
    if (stopped) return;
    if (offline) return giveUp('offline');

    const read = !sent || reread || failed || asking.length ? await readState() : {};
    if (read !== 'ended') settle(read.code);
  }

  async function sendItem(item: OutboxItem): Promise<'sent' | 'refused' | 'waits' | 'ended'> {
    try {
      const uploaded = await lane.uploaded(item);
      if (stopped) return 'ended';
      // It may have been deleted meanwhile.
      if (!uploaded || !items.includes(item)) return 'waits';
      item.action = uploaded;
      maybeSent.add(item.id);
      await write();
      if (stopped) return 'ended';
      const reply = await config.send(item.id, item.action);
      if (stopped) return 'ended';
      await remove([item], () => {
        if (!stopped) config.base(reply);
      });
      publish();
      return 'sent';
    } catch (error) {
      return stopped ? 'ended' : refuse(item, codeOf(error));
    }
  }

  async function refuse(item: OutboxItem, reason: string): Promise<'refused' | 'ended'> {
    failed = true;
    code = reason;
    if (reason === WRITE_FAILED) {
      giveUp('storage');
      return 'ended';
    }
    if (isOutage(reason) || offline) {
      loseConnection();
      return 'ended';
    }
    item.error = reason;
    phase = 'blocked';
    try {
      // Nothing on the screen stands for it, so there is nothing that the person could mend or delete.
      if (isPermanent(reason) && retried.has(item.id) && !hasOwnPlace(item.action)) await drop([item]);
      await tidy();
      await write();
    } catch {
      giveUp('storage');
      return 'ended';
    }
    config.report?.(reason);
    return 'refused';
  }

  function loseConnection(): void {
    offline = true;
    config.report?.('SYNC_RETRY');
    giveUp('offline');
  }

  async function readState(): Promise<'ended' | { code?: string }> {
    reread = false;
    if (failed) {
      retrying = true;
      publish();
    }
    reading = new AbortController();
    const { signal } = reading;
    let asked = asking;
    asking = [];
    try {
      const state = await config.read(signal);
      if (signal.aborted || stopped) return 'ended';
      config.base(state);
      for (const answered of asked) answered();
      asked = [];
      return {};
    } catch (error) {
      if (signal.aborted || stopped) return 'ended';
      failed = true;
      const reason = codeOf(error);
      if (!isOutage(reason) && !offline) return { code: reason };
      code = reason;
      loseConnection();
      return 'ended';
    } finally {
      reading = undefined;
      asking.push(...asked);
    }
  }

  function settle(readFailure: string | undefined): void {
    const refused = items.filter(({ error }) => error !== undefined);
    unread = readFailure !== undefined;
    code = refused[0]?.error ?? readFailure;
    failed = code !== undefined;
    phase = failed ? 'blocked' : 'ready';
    if (!failed) attempts = 0;
    if (readFailure !== undefined || refused.some(({ error }) => !isPermanent(error))) retryLater();
  }

  // Adding

  function enqueue(action: StoreAction, checkpoint = false): void {
    if (!started || stopped) return;
    const moves = action.type === 'LOCAL_GAME_ACTIONS' ? action : undefined;
    if (!moves) {
      for (const item of items) {
        if (held.has(item.id) && syncDependsOn(item.action, action)) held.delete(item.id);
      }
      if (ticks.has(action.type) && items.some((item) => item.action.type === action.type)) return;
    }
    const merged = moves && mergeMoves(moves);
    if (!merged) {
      const item = { id: config.id(), action };
      items.push(item);
      if (moves) held.add(item.id);
    }
    if (checkpoint) held.clear();
    // What is sent brings the newest state back as well.
    if (reading && isSendable()) reading.abort();
    publish();

    const { id } = items[items.length - 1] as OutboxItem;
    const kept = moves ? write() : write().then(tidy);
    kept.then(
      () => {
        if (!held.has(id)) void flush(false);
      },
      () => {
        failed ||= !merged;
        giveUp('storage');
      },
    );
  }

  function mergeMoves(moves: Moves): boolean {
    const last = items[items.length - 1];
    const merged = last && held.has(last.id) && withMoves(last, moves);
    if (merged) items[items.length - 1] = merged;
    return Boolean(merged);
  }

  // Trying again

  async function retry(): Promise<void> {
    if (!started || stopped) return;
    if (running) {
      retrying = true;
      publish();
      return new Promise<void>((resolve, reject) => waiting.push({ resolve, reject }));
    }
    offline = false;
    held.clear();
    lane.hurry();
    for (const item of items) {
      if (item.error) retried.add(item.id);
      delete item.error;
    }
    failed = true;
    retrying = true;
    phase = 'sending';
    try {
      await write();
    } catch (error) {
      retrying = false;
      giveUp('storage');
      throw error;
    }
    publish();
    void flush();
    await running;
  }

  return {
    async start() {
      const left = await stored.read();
      if (stopped) return;
      items = left;
      for (const { id } of items) maybeSent.add(id);
      forgiveOldRefusals(items);
      failed = items.some(({ error }) => error !== undefined);
      started = true;
      publish();
      void flush();
    },
    enqueue,
    flush,
    ask: () =>
      new Promise((resolve) => {
        asking.push(resolve);
        void flush();
      }),
    flushGames() {
      if (!held.size) return;
      held.clear();
      void flush(false);
    },
    retry,
    async discard(id) {
      const given = items.filter((item) => item.id === id && isHopeless(item.error));
      if (stopped || !given.length) return;
      await drop(given);
      await write();
      await flush();
    },
    recover() {
      if (stopped) return;
      offline = false;
      lane.hurry();
      if (running) {
        restart = true;
        reading?.abort();
      } else void flush();
    },
    stop() {
      stopped = true;
      lane.hurry();
      reading?.abort();
      clearTimeout(timer);
      for (const { reject } of waiting.splice(0)) reject(new Error('QUEUE_STOPPED'));
    },
  };
}

function codeOf(error: unknown): string {
  return (error instanceof Error && error.message) || 'REQUEST_FAILED';
}
