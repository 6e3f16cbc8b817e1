import { retryDelay } from '@/cloud/client/retryDelay';
import { hasLocalMedia } from '@/cloud/media/localAddresses';
import type { StoreAction } from '@/store/actions';
import { asSent, messagesDeletedBy } from './asSent';
import { isHopeless, isOutage, isPermanent, nextItem, type OutboxItem, type SyncStatus } from './outboxItems';
import {
  askedFor,
  begun,
  connectionLost,
  ended,
  flushed,
  forgiven,
  type OutboxState,
  readBegun,
  refused,
  retryBegun,
  retryPlanned,
  started,
  statusOf,
  stopped,
  triedAgain,
  unreadOutbox,
} from './outboxState';
import { weightOf } from './outboxStorage';
import { isSeen } from './superseded';
import { createUploadLane } from './uploadLane';
import { createWaitingItems, type WaitingItemsConfig } from './waitingItems';

/**
 * The outbox of one user in one pair: the queue of all that this device has done and the server has not confirmed yet.
 * What it holds shows at once (optimistic updates), and is stored until the server has answered. After a lost answer an
 * action is sent again with the same id (an idempotency key), by which the server takes it once.
 *
 * This file says when something is sent, and what an answer means. Whatever is to be sent or read, a flush does it:
 * `runFlush` is one flush, `sendAndRead` chooses its items, and `sendItem` sends one of them. The files beside this one each
 * answer a question:
 *
 * - `waitingItems.ts`: what waits, in memory, on the device and in other windows?
 * - `outboxState.ts`: what is the outbox doing, and what comes after a flush?
 * - `outboxItems.ts`: which item can be sent next, and which has to wait for others?
 * - `superseded.ts`: what needn't be sent any more, since the person has corrected or deleted it?
 * - `asSent.ts`: in what form is it sent, given what the person has done since?
 * - `delivery.ts`: what does it bring to the partner, and has it ever left this device?
 * - `uploadLane.ts`: are the photos of an item on the server?
 * - `outboxStorage.ts`: what has the device stored?
 */
export type SyncQueue = {
  /** Reads what an earlier run has left and begins to send it. */
  start(): Promise<void>;
  /**
   * Adds an action, which is sent as soon as possible. Only moves of a game on one phone are held back, so that many of
   * them are sent together: after `flushGames`, or with an action that depends on them.
   *
   * @param checkpoint the move ends a round: all moves that are held back can be sent now
   */
  enqueue(action: StoreAction, checkpoint?: boolean): void;
  /**
   * Sends what can be sent, and reads the server's state when there was nothing to send.
   *
   * @param reread whether a flush that is already running has to read the state once more for this call
   */
  flush(reread?: boolean): Promise<void>;
  /** Reads the server's state. Resolves once that has succeeded, however long the connection is away. */
  ask(): Promise<void>;
  /** Sends the game moves that `enqueue` has held back. */
  flushGames(): void;
  /**
   * Called when the person wants it: everything that was refused is sent again.
   *
   * @param renewed gives the action that is sent in place of the item's own; by default the same one. An item for which it
   * gives nothing isn't meant, so it isn't given up if it is refused once more
   */
  retry(renewed?: (item: OutboxItem) => StoreAction | undefined): Promise<void>;
  /** Takes an item out of the queue that was refused for good, since the person has given it up. */
  discard(id: string): Promise<void>;
  /** Called when the connection may be back: a new attempt begins at once. */
  recover(): void;
  stop(): void;
};

/** What the outbox needs of its surroundings. `Confirmed` is the pair's state as the server has it. */
export type SyncQueueConfig<Confirmed> = WaitingItemsConfig & {
  read(signal: AbortSignal): Promise<Confirmed>;
  /**
   * Uploads the action's photos and recordings and gives it with their new addresses; the same one when it has none.
   */
  upload(action: StoreAction): Promise<StoreAction>;
  /**
   * Sends an action, and gives the pair's state from the reply.
   *
   * @param deletedSince ids of the messages that later actions in the queue delete: the partner gets no notification of
   * these
   */
  send(id: string, action: StoreAction, deletedSince: string[]): Promise<Confirmed>;
  /** Called with each state that the server has sent, before `changed` tells which items are still waiting. */
  base(confirmed: Confirmed): void;
  /** Called at once with every change. The items are the queue's own: only to be read. */
  changed(items: OutboxItem[], status: SyncStatus): void;
  /** Whether the device knows that it has no network at all. Then nothing that it sends leaves it. */
  isCutOff?(): boolean;
  /** Hears of refusals by their code, of outages as "SYNC_RETRY", and of what can't be read as "OUTBOX_UNREADABLE". */
  report?(code: string, refused?: StoreAction): void;
};

type RetryCaller = { resolve(outcome: Promise<void>): void; reject(error: Error): void };

/** Items with more characters go last: over a slow connection, a long note takes many seconds. */
const HEAVY = 20_000;

/**
 * A new action is stored on the device first, so that it isn't lost if the application ends while it is being sent. But
 * a slow device mustn't hold it up: after so many milliseconds it is sent anyway, and at once by a flush that is running.
 */
const WRITTEN_BY = 300;

export function createSyncQueue<Confirmed>(config: SyncQueueConfig<Confirmed>): SyncQueue {
  const { windows } = config;
  const waiting = createWaitingItems(config, {
    changed: () => publish(),
    heardOfOthers: () => void flush(),
    lookedAgain() {
      publish();
      if (isSendable()) void flush(false);
    },
  });
  /** Ids of refused items that the person has meant to send again (`retry`). */
  const retried = new Set<string>();
  let state: OutboxState = unreadOutbox;
  /** Begins the next flush after a failure. */
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** Gives up the running read of the server's state. Undefined while there is none. */
  let reading: AbortController | undefined;
  /** Callers of `ask` that wait for the next read of the server's state. */
  let askCallers: (() => void)[] = [];
  /** Callers of `retry` during a flush. They wait for the flush after it, in which everything is tried again. */
  const retryCallers: RetryCaller[] = [];
  /** Ends the turn of this window when the queue is stopped, so that another queue can send. */
  let endTurn = () => {};
  const turnEnded = new Promise<void>((resolve) => {
    endTurn = resolve;
  });

  /** Two windows never upload the files of one item at the same time. */
  const upload = (action: StoreAction, id: string) => {
    const work = () => config.upload(action);
    return windows && hasLocalMedia(action) ? windows.alone(`upload:${id}`, work) : work();
  };
  const lane = createUploadLane(upload, () => void flush(false));

  const isStopped = () => state.stage === 'stopped';
  const isWorking = () => state.stage === 'resting' || state.stage === 'flushing';
  const hasRefused = () => waiting.all().some(({ error }) => error !== undefined);
  const waits = (item: OutboxItem) => waiting.waits(item) || lane.waits(item);
  const isSendable = () =>
    nextItem(waiting.all(), (item) => item.error !== undefined || waits(item)) !== undefined;

  function publish(next: OutboxState = state): void {
    state = next;
    const items = [...waiting.all()];
    if (!isStopped()) config.changed(items, statusOf(state, items.length));
  }

  // Sending what waits in the queue, and reading the server's state

  async function flush(reread = true): Promise<void> {
    if (state.stage === 'flushing') {
      if (reread) state = askedFor(state, 'read');
    } else if (state.phase !== 'offline') await runFlush();
  }

  /** Runs a flush, unless one is running already. Unlike `flush`, it also tries while the outbox counts as offline. */
  async function runFlush(): Promise<void> {
    if (state.stage !== 'resting') return;
    clearTimeout(timer);
    timer = undefined;
    publish(begun(state));
    let hasFailed = false;
    try {
      if (windows) await windows.alone(config.key, () => Promise.race([sendAndRead(), turnEnded]));
      else await sendAndRead();
    } catch (error) {
      // Not a refusal or an outage: `sendItem` and `readState` deal with these.
      hasFailed = true;
      publish(refused(state, codeOf(error)));
      retryLater();
    }
    // If `hasFailed`, the items that still wait don't begin another flush at once, since it would end with the same
    // error. The timer of `retryLater` begins it.
    const [next, then] = ended(state, !hasFailed && isSendable());
    publish(next);
    if (then === 'flush') void runFlush();
    if (then !== 'retry') return;
    const outcome = tryAgain();
    for (const { resolve } of retryCallers.splice(0)) resolve(outcome);
  }

  /**
   * Sends what can be sent, each item at most once, and then reads the server's state unless a reply has brought it.
   */
  async function sendAndRead(): Promise<void> {
    // Windows of one browser take turns, and each begins with what the others have stored.
    if (windows) {
      await waiting.takeIn();
      publish();
    }
    const attempted = new Set<string>();
    let sent = false;
    while (!isStopped()) {
      tidy();
      const passOver = (each: OutboxItem) => attempted.has(each.id) || waits(each);
      const items = waiting.all();
      const item =
        nextItem(items, (each) => passOver(each) || weightOf(each) > HEAVY) ?? nextItem(items, passOver);
      if (!item) break;
      attempted.add(item.id);
      if (item.error) publish(triedAgain(state));
      const outcome = await sendItem(item);
      if (outcome === 'ended') return;
      sent ||= outcome === 'sent';
    }
    if (isStopped()) return;

    // If a reply has just brought the newest state, it needn't be read. After a failure it is read anyway.
    const isUpToDate =
      sent && !state.asked.read && !state.failed && !askCallers.length && !waiting.isBehind();
    const read = isUpToDate ? {} : await readState();
    if (read === 'ended') return;
    const errors = waiting.all().flatMap(({ error }) => error ?? []);
    state = flushed(state, errors[0], read.code);
    if (state.readFailed || !errors.every(isPermanent)) retryLater();
  }

  /**
   * Tells what has become of the item. "ended": the flush can't go on, since the connection is lost or the queue
   * stopped.
   */
  async function sendItem(item: OutboxItem): Promise<'sent' | 'refused' | 'waits' | 'ended'> {
    try {
      const uploaded = await lane.uploaded(item);
      if (isStopped()) return 'ended';
      // The person may have deleted it during the upload.
      tidy();
      const items = waiting.all();
      if (!uploaded || !items.includes(item)) return 'waits';
      const later = items.slice(items.indexOf(item) + 1);
      item.action = asSent(uploaded, later);
      const reply = await attempt(item, messagesDeletedBy(later));
      if (isStopped()) return 'ended';
      waiting.take(item);
      confirm(reply);
      publish();
      return 'sent';
    } catch (error) {
      return isStopped() ? 'ended' : refuse(item, codeOf(error));
    }
  }

  /** Sends an item. From then on the server may have it, unless the device has no network. */
  async function attempt(item: OutboxItem, deletedSince: string[]): Promise<Confirmed> {
    const mayHaveLeft = () => !config.isCutOff?.();
    if (mayHaveLeft()) waiting.noteTry(item);
    else void waiting.save([item]);
    try {
      return await config.send(item.id, item.action, deletedSince);
    } finally {
      // The network may have come back meanwhile.
      if (!item.tried && mayHaveLeft()) waiting.noteTry(item);
    }
  }

  function refuse(item: OutboxItem, reason: string): 'refused' | 'ended' {
    if (isOutage(reason)) {
      loseConnection(reason);
      return 'ended';
    }
    waiting.refuse(item, reason);
    state = refused(state, reason);
    // The person has asked for another attempt, and the item was refused again. If no record on the screen stands for
    // it, they can neither correct nor delete it, so it is given up.
    if (isPermanent(reason) && retried.has(item.id) && !isSeen(item, waiting.all())) drop(item);
    tidy();
    void waiting.save();
    config.report?.(reason, item.action);
    publish();
    return 'refused';
  }

  async function readState(): Promise<'ended' | { code?: string }> {
    publish(readBegun(state));
    reading = new AbortController();
    const { signal } = reading;
    const isOver = () => signal.aborted || isStopped();
    let unanswered = askCallers;
    askCallers = [];
    try {
      const confirmed = await config.read(signal);
      if (isOver()) return 'ended';
      confirm(confirmed);
      for (const answer of unanswered) answer();
      unanswered = [];
      return {};
    } catch (error) {
      if (isOver()) return 'ended';
      const reason = codeOf(error);
      if (!isOutage(reason)) return { code: reason };
      loseConnection(reason);
      return 'ended';
    } finally {
      reading = undefined;
      // Callers of `ask` that got no answer wait for the next read.
      askCallers.push(...unanswered);
    }
  }

  /** Takes over a state that the server has sent. */
  function confirm(confirmed: Confirmed): void {
    waiting.catchUp();
    config.base(confirmed);
  }

  function loseConnection(reason: string): void {
    config.report?.('SYNC_RETRY');
    publish(connectionLost(state, reason));
    retryLater();
  }

  function retryLater(): void {
    if (isStopped() || timer) return;
    timer = setTimeout(() => {
      timer = undefined;
      void runFlush();
    }, retryDelay(state.attempts));
    state = retryPlanned(state);
  }

  async function retry(renewed: Parameters<SyncQueue['retry']>[0] = ({ action }) => action): Promise<void> {
    if (!isWorking()) return;
    for (const item of waiting.all()) {
      const action = renewed(item);
      if (!action) continue;
      item.action = action;
      if (item.error) retried.add(item.id);
    }
    if (state.stage !== 'flushing') return tryAgain();
    publish(askedFor(state, 'retry'));
    return new Promise<void>((resolve, reject) => retryCallers.push({ resolve, reject }));
  }

  async function tryAgain(): Promise<void> {
    waiting.releaseMoves();
    lane.hurry();
    for (const item of waiting.all()) delete item.error;
    void waiting.save();
    state = retryBegun(state);
    await runFlush();
  }

  /**
   * Puts an action into the queue. Before `start` has read the device, and after `stop`, the action would be lost:
   * `shell/pairStore.ts` doesn't call this then.
   */
  function enqueue(action: StoreAction, checkpoint = false): void {
    const added = isWorking() && waiting.add(action);
    if (!added) return;
    if (checkpoint) waiting.releaseMoves();
    // A running read is given up, so that the action is sent at once: its reply brings the newest state as well.
    if (reading && isSendable()) reading.abort();
    publish();
    void Promise.race([waiting.save(), pause(WRITTEN_BY)]).then(() => {
      if (!waiting.isHeld(added)) void flush(false);
    });
  }

  /** Takes out of the queue what the person has corrected or deleted before the server took it. */
  function tidy(): void {
    const outdated = waiting.tidy();
    if (outdated.length) forgetAbout(outdated);
  }

  /** Takes out an item that was refused for good. */
  function drop(given: OutboxItem): void {
    waiting.drop(given);
    forgetAbout([given]);
  }

  function forgetAbout(outdated: readonly OutboxItem[]): void {
    for (const { id } of outdated) lane.forget(id);
    if (!hasRefused()) state = forgiven(state);
  }

  return {
    async start() {
      const isWhole = await waiting.takeIn();
      if (isStopped()) return;
      publish(started(state, hasRefused()));
      if (!isWhole) config.report?.('OUTBOX_UNREADABLE');
      void waiting.save();
      void runFlush();
    },
    enqueue,
    flush,
    ask: () =>
      new Promise((resolve) => {
        askCallers.push(resolve);
        void flush();
      }),
    flushGames() {
      if (!waiting.all().some(waiting.isHeld)) return;
      waiting.releaseMoves();
      void flush(false);
    },
    retry,
    async discard(id) {
      const given = waiting.all().find((item) => item.id === id && isHopeless(item.error));
      if (isStopped() || !given) return;
      drop(given);
      publish();
      await flush();
    },
    recover() {
      lane.hurry();
      if (state.stage === 'flushing') {
        state = askedFor(state, 'reconnect');
        reading?.abort();
      } else void runFlush();
    },
    stop() {
      state = stopped(state);
      waiting.stop();
      endTurn();
      lane.hurry();
      reading?.abort();
      clearTimeout(timer);
      for (const { reject } of retryCallers.splice(0)) reject(new Error('QUEUE_STOPPED'));
    },
  };
}

const pause = (milliseconds: number) =>
  new Promise<void>((resolve) => {
    setTimeout(resolve, milliseconds);
  });

function codeOf(error: unknown): string {
  return (error instanceof Error && error.message) || 'REQUEST_FAILED';
}
