import { retryDelay } from '@/cloud/client/retryDelay';
import { hasLocalMedia } from '@/cloud/media/localAddresses';
import { deviceNow } from '@/domain/base/clocks';
import type { OtherWindows } from '@/platform/storage/openWindows';
import type { ActionOf, StoreAction } from '@/store/actions';
import { syncDependsOn } from '@/store/resources';
import {
  forgiveOldRefusals,
  inOrder,
  isHopeless,
  isOutage,
  isPermanent,
  nextItem,
  type OutboxItem,
  type SyncStatus,
  withMoves,
} from './outboxItems';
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
import { type OutboxStorage, outboxStorage, weightOf } from './outboxStorage';
import { asSent, isSeen, messagesDeletedBy, settleSuperseded, withReplaced } from './superseded';
import { createUploadLane } from './uploadLane';

/**
 * The outbox of one user in one pair: the queue of all that this device has done and the server has not confirmed yet.
 * What it holds shows at once (optimistic updates), and is stored until the server has answered. After a lost answer an
 * action is sent again with the same id (an idempotency key), by which the server takes it once.
 *
 * Whatever is to be sent or read, a flush does it: `runFlush` is one flush, `sendAndRead` chooses its items, and
 * `sendItem` sends one of them. The files beside this one each answer a question:
 *
 * - `outboxState.ts`: what is the outbox doing, and what comes after a flush?
 * - `outboxItems.ts`: which item can be sent next, and which has to wait for others?
 * - `superseded.ts`: what needn't be sent any more, since the person has corrected or deleted it?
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
   * @param renewed gives the action that is sent in place of the item's own; by default the same one
   */
  retry(renewed?: (item: OutboxItem) => StoreAction): Promise<void>;
  /** Takes an item out of the queue that was refused for good, since the person has given it up. */
  discard(id: string): Promise<void>;
  /** Called when the connection may be back: a new attempt begins at once. */
  recover(): void;
  stop(): void;
};

/** What the outbox needs of its surroundings. `Confirmed` is the pair's state as the server has it. */
export type SyncQueueConfig<Confirmed> = {
  /** Where the queue lies in `storage`: `outboxKey` gives one for each user and pair. */
  key: string;
  storage: OutboxStorage;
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
  /** A random id for a new item. */
  id(): string;
  /** Called with each state that the server has sent, before `changed` tells which items are still waiting. */
  base(confirmed: Confirmed): void;
  /** Called at once with every change. The items are the queue's own: only to be read. */
  changed(items: OutboxItem[], status: SyncStatus): void;
  /** The other windows of the same browser. They share the storage, and only one of them sends at a time. */
  windows?: OtherWindows;
  /** Whether the device knows that it has no network at all. Then nothing that it sends leaves it. */
  isCutOff?(): boolean;
  /** Hears of refusals by their code, of outages as "SYNC_RETRY", and of what can't be read as "OUTBOX_UNREADABLE". */
  report?(code: string, refused?: StoreAction): void;
};

type Moves = ActionOf<'LOCAL_GAME_ACTIONS'>;
type RetryCaller = { resolve(outcome: Promise<void>): void; reject(error: Error): void };

/**
 * The phone adds a `CALENDAR_TICK` by itself when something is due, such as a reminder. While one waits in the queue,
 * `enqueue` drops any other: if need be, the phone adds a new one later. Nothing adds a `DAILY_TASK_TICK` at present.
 */
const ticks = new Set<StoreAction['type']>(['DAILY_TASK_TICK', 'CALENDAR_TICK']);

/** Items with more characters go last: over a slow connection, a long note takes many seconds. */
const HEAVY = 20_000;

/**
 * How often the stored items are read again, within 15 s, when some of them couldn't be read. Nothing is sent before
 * the last of these reads. Then the queue sends the items that it has, and adds the missing ones once they can be read.
 */
const LOOKS = 5;
const lookDelay = (look: number) => 1000 * Math.min(look + 1, 30);

/**
 * A new action is stored on the device first, so that it isn't lost if the application ends while it is being sent. But
 * a slow device mustn't hold it up: after so many milliseconds it is sent anyway, and at once by a flush that is running.
 */
const WRITTEN_BY = 300;

export function createSyncQueue<Confirmed>(config: SyncQueueConfig<Confirmed>): SyncQueue {
  const { windows } = config;
  /** The id of this window. A phone has only one. */
  const self = windows?.id ?? 'phone';
  const device = outboxStorage(config.storage, config.key);

  let items: OutboxItem[] = [];
  /**
   * Ids of the items that are done with, here or in another window: the server has answered, or the person has
   * corrected them, deleted them or given them up. The device's storage can't tell which items these are: it may lack
   * an item that still waits, and still have one that is done with.
   */
  const gone = new Set<string>();
  /**
   * Ids of the items that another window is done with. They are in `gone` as well, but stay in `items`: the screen has
   * to show their effect until this window has a newer state from the server.
   */
  const settledElsewhere = new Set<string>();
  /** Ids of refused items that were sent again since the person wanted it (`retry`). */
  const retried = new Set<string>();
  /** Whether `tidy` has nothing to do: it found nothing the last time, and no item was added or refused since. */
  let isTidy = false;

  /** The device may have items that are missing here: it hasn't been read yet, or some of them couldn't be read. */
  let isPartial = true;
  /** How many times in a row the device was read again because some of its items couldn't be read. */
  let looks = 0;
  let nextLook: ReturnType<typeof setTimeout> | undefined;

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

  /** Another window tells which items it is done with or, by an empty list, that it has stored something new. */
  const others = windows?.meet(config.key, (settledIds) => {
    for (const id of settledIds) settledElsewhere.add(id);
    for (const item of items) if (settledIds.includes(item.id)) item.tried = true;
    forget(settledIds);
    // Also without a connection this window has to know what the other one has tried to send.
    if (state.phase === 'offline') void takeIn().then(() => publish());
    else void flush();
  });
  /** Two windows never upload the files of one item at the same time. */
  const upload = (action: StoreAction, id: string) => {
    const work = () => config.upload(action);
    return windows && hasLocalMedia(action) ? windows.alone(`upload:${id}`, work) : work();
  };
  const lane = createUploadLane(upload, () => void flush(false));

  const isStopped = () => state.stage === 'stopped';
  const isWorking = () => state.stage === 'resting' || state.stage === 'flushing';
  const hasRefused = () => items.some(({ error }) => error !== undefined);
  /** Whether an item holds moves of a game on one phone that aren't sent yet, since more of them are to come. */
  const isHeld = ({ playedIn }: OutboxItem) => playedIn === self;
  /**
   * Whether everything has to wait for items that the device couldn't read yet. One of them may have to be sent before
   * the others, such as an earlier version of a note.
   */
  const awaitsUnreadable = () => isPartial && looks < LOOKS;
  const waits = (item: OutboxItem) =>
    awaitsUnreadable() || isHeld(item) || settledElsewhere.has(item.id) || lane.waits(item);
  const isSendable = () => nextItem(items, (item) => item.error !== undefined || waits(item)) !== undefined;

  function publish(next: OutboxState = state): void {
    state = next;
    if (!isStopped()) config.changed([...items], statusOf(state, items.length));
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
    const outcome = retry();
    for (const { resolve } of retryCallers.splice(0)) resolve(outcome);
  }

  /**
   * Sends what can be sent, each item at most once, and then reads the server's state unless a reply has brought it.
   */
  async function sendAndRead(): Promise<void> {
    // Windows of one browser take turns, and each begins with what the others have stored.
    if (windows) {
      await takeIn();
      publish();
    }
    const attempted = new Set<string>();
    let sent = false;
    while (!isStopped()) {
      tidy();
      const passOver = (each: OutboxItem) => attempted.has(each.id) || waits(each);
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
      sent && !state.asked.read && !state.failed && !askCallers.length && !settledElsewhere.size;
    const read = isUpToDate ? {} : await readState();
    if (read === 'ended') return;
    const errors = items.flatMap(({ error }) => error ?? []);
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
      if (!uploaded || !items.includes(item)) return 'waits';
      const later = items.slice(items.indexOf(item) + 1);
      item.action = asSent(uploaded, later);
      const reply = await attempt(item, messagesDeletedBy(later));
      if (isStopped()) return 'ended';
      items = items.filter((each) => each !== item);
      settle(withReplaced(item));
      confirm(reply);
      publish();
      return 'sent';
    } catch (error) {
      return isStopped() ? 'ended' : refuse(item, codeOf(error));
    }
  }

  async function attempt(item: OutboxItem, deletedSince: string[]): Promise<Confirmed> {
    const note = () => {
      if (!config.isCutOff?.()) item.tried = true;
      void save([item]);
    };
    note();
    try {
      return await config.send(item.id, item.action, deletedSince);
    } finally {
      // There may have been a network for a moment.
      if (!item.tried) note();
    }
  }

  function refuse(item: OutboxItem, reason: string): 'refused' | 'ended' {
    if (isOutage(reason)) {
      loseConnection(reason);
      return 'ended';
    }
    item.error = reason;
    isTidy = false;
    state = refused(state, reason);
    // The person has asked for another attempt, and the item was refused again. If no record on the screen stands for
    // it, they can neither correct nor delete it, so it is given up.
    if (isPermanent(reason) && retried.has(item.id) && !isSeen(item, items)) drop(item);
    tidy();
    void save();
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

  /**
   * Takes over a state that the server has sent. It already contains what other windows have sent (`settledElsewhere`),
   * so those items needn't be shown from the queue any more.
   */
  function confirm(confirmed: Confirmed): void {
    items = items.filter(({ id }) => !settledElsewhere.has(id));
    settledElsewhere.clear();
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
    for (const item of items) item.action = renewed(item);
    if (state.stage === 'flushing') {
      publish(askedFor(state, 'retry'));
      return new Promise<void>((resolve, reject) => retryCallers.push({ resolve, reject }));
    }
    releaseMoves();
    lane.hurry();
    for (const item of items) {
      if (item.error) retried.add(item.id);
      delete item.error;
    }
    void save();
    state = retryBegun(state);
    await runFlush();
  }

  // Adding actions to the queue

  /**
   * Puts an action into the queue. Before `start` has read the device, and after `stop`, the action would be lost:
   * `shell/pairStore.ts` doesn't call this then.
   */
  function enqueue(action: StoreAction, checkpoint = false): void {
    if (!isWorking()) return;
    const moves = action.type === 'LOCAL_GAME_ACTIONS' ? action : undefined;
    if (!moves) {
      // Moves on which this action depends aren't held back any longer: they have to be sent before it.
      for (const item of items) {
        if (isHeld(item) && syncDependsOn(item.action, action)) delete item.playedIn;
      }
      if (ticks.has(action.type) && items.some((item) => item.action.type === action.type)) return;
    }
    if (!moves || !mergeMoves(moves)) {
      const place = placeAfter(items.at(-1));
      items.push({ id: config.id(), action, place, ...(moves && { playedIn: self }) });
      isTidy = false;
    }
    if (checkpoint) releaseMoves();
    // A running read is given up, so that the action is sent at once: its reply brings the newest state as well.
    if (reading && isSendable()) reading.abort();
    publish();

    const added = items.at(-1) as OutboxItem;
    void Promise.race([save(), pause(WRITTEN_BY)]).then(() => {
      if (!isHeld(added)) void flush(false);
    });
  }

  function releaseMoves(): void {
    for (const item of items) if (isHeld(item)) delete item.playedIn;
  }

  /** Adds the moves to the last item if that one is held back, too. Answers whether it did. */
  function mergeMoves(moves: Moves): boolean {
    const last = items.at(-1);
    const merged = last && isHeld(last) && withMoves(last, moves);
    if (merged) items[items.length - 1] = merged;
    return Boolean(merged);
  }

  // Removing actions from the queue

  /** Removes items from the device that don't have to be sent any more, and tells the other windows. */
  function settle(ids: string[]): void {
    forget(ids);
    others?.tell(ids);
  }

  function forget(ids: readonly string[]): void {
    for (const id of ids) gone.add(id);
    device.remove(ids);
  }

  /** Takes out of the queue what the person has corrected or deleted before the server took it. */
  function tidy(): void {
    if (isTidy || awaitsUnreadable()) return;
    const change = settleSuperseded(items, ({ id }) => settledElsewhere.has(id));
    isTidy = !change;
    if (change && !isStopped()) letGo(change.outdated, change.left);
  }

  /**
   * Takes items out of the queue without sending them, or changes them into what is still to be sent.
   *
   * @param outdated these items, as they were
   * @param left the whole queue as it goes on
   */
  function letGo(outdated: readonly OutboxItem[], left: OutboxItem[]): void {
    device.archive(outdated);
    for (const { id } of outdated) lane.forget(id);
    items = left;
    // An item that has only changed stays in the queue, such as a moment without the photo that was deleted.
    const staying = new Set(left.map(({ id }) => id));
    const leaving = outdated.filter(({ id }) => !staying.has(id));
    for (const { id } of leaving) gone.add(id);
    // An earlier version stays on the device until the newer one, which is sent in its place, has left the queue: a
    // full device may not have stored the newer one.
    const replaced = new Set(left.flatMap(({ insteadOf = [] }) => insteadOf));
    settle(leaving.filter(({ id }) => !replaced.has(id)).flatMap(withReplaced));
    if (!hasRefused()) state = forgiven(state);
    void save();
  }

  /** Takes out an item that was refused for good. */
  function drop(given: OutboxItem): void {
    const left = items.filter((item) => item !== given);
    letGo([given], left);
  }

  // Storing the queue on the device, and reading it from there

  /** Stores items on the device. What finds no room there is kept in memory. */
  async function save(changed = items): Promise<void> {
    // Another queue may have begun in place of the stopped one, and have changed the items on the device.
    if (isStopped()) return;
    // What another window is done with has been removed from the device already.
    const own = changed.filter(({ id }) => !settledElsewhere.has(id));
    if (await device.write(own, items)) others?.tell([]);
    publish();
  }

  /**
   * Takes over what the device has: what an earlier run has left, and what other windows have added or changed.
   *
   * @param again whether to try also the items that were given up as unreadable
   */
  async function takeIn(again = false): Promise<{ damaged: boolean }> {
    const beforeRead = new Map(items.map((item) => [item.id, { ...item }]));
    const openBefore = await windows?.open();
    const found = await device.read(again);
    // Once another browser window is closed, this one sends its game moves. A window that closes during the read still
    // counts as open, since `found` may lack its last moves.
    const open = new Set([...(openBefore ?? []), ...((await windows?.open()) ?? [])]);
    if (isStopped()) return found;

    const unknown = new Map(found.items.map((item) => [item.id, item]));
    for (const item of items) {
      const [before, stored] = [beforeRead.get(item.id), unknown.get(item.id)];
      // An item that this window has changed during the read is newer than what was read, and stays as it is.
      if (stored && item.action === before?.action && item.error === before.error) adopt(item, stored);
      unknown.delete(item.id);
    }
    // The device still has these earlier versions, but a newer one is sent in their place.
    for (const id of found.items.flatMap(({ insteadOf = [] }) => insteadOf)) gone.add(id);
    for (const id of gone) unknown.delete(id);

    const wasPartial = isPartial;
    isPartial = found.partial;
    const more = ownShare([...unknown.values()], open);
    // Only items that an earlier run has left can have old refusals. Once all of these have been read, new items come
    // from other windows.
    if (wasPartial) forgiveOldRefusals(more);
    items = inOrder([...items.filter(({ id }) => !gone.has(id) || settledElsewhere.has(id)), ...more]);
    isTidy = false;
    if (isPartial && looks >= LOOKS) device.giveUp();
    if (isPartial || found.givenUp) lookLater();
    else looks = 0;
    return found;
  }

  /**
   * Chooses the items that this window takes over from the device. Moves of a game that is being played in another
   * window are left to that window, with all that depends on them.
   *
   * @param unknown the items that the device has and this window lacks
   * @param open the ids of the open windows
   */
  function ownShare(unknown: OutboxItem[], open: ReadonlySet<string>): OutboxItem[] {
    // What can't be read yet may be moves of a game in another window, and these items may depend on them.
    if (awaitsUnreadable() && open.size > 1) return [];
    const played = unknown.filter(({ playedIn = self }) => playedIn !== self && open.has(playedIn));
    const own = unknown.filter(({ action }) => !played.some((moves) => syncDependsOn(moves.action, action)));
    // If there are moves among these, the window of their game has closed, so they aren't held back any longer.
    for (const item of own) delete item.playedIn;
    return own;
  }

  /** Reads the device again after a while, for the items that couldn't be read. */
  function lookLater(): void {
    nextLook ??= setTimeout(async () => {
      nextLook = undefined;
      looks += 1;
      await takeIn(true);
      publish();
      if (isSendable()) void flush(false);
    }, lookDelay(looks));
  }

  return {
    async start() {
      const { damaged } = await takeIn();
      if (isStopped()) return;
      publish(started(state, hasRefused()));
      if (damaged || isPartial) config.report?.('OUTBOX_UNREADABLE');
      void save();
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
      if (!items.some(isHeld)) return;
      releaseMoves();
      void flush(false);
    },
    retry,
    async discard(id) {
      const given = items.find((item) => item.id === id && isHopeless(item.error));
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
      others?.leave();
      endTurn();
      lane.hurry();
      reading?.abort();
      clearTimeout(timer);
      clearTimeout(nextLook);
      for (const { reject } of retryCallers.splice(0)) reject(new Error('QUEUE_STOPPED'));
    },
  };
}

/** Takes over what another window has stored about an item, such as its refusal. */
function adopt(item: OutboxItem, { action, error, tried, insteadOf, place }: OutboxItem): void {
  if (JSON.stringify(item.action) !== JSON.stringify(action)) item.action = action;
  if (error) item.error = error;
  else delete item.error;
  if (tried) item.tried = true;
  if (insteadOf) Object.assign(item, { insteadOf, place });
}

/**
 * The `place` of a new item: after the last one, and by the clock, so that items of several windows can be put in
 * order.
 */
const placeAfter = (last: OutboxItem | undefined) => Math.max(Number(deviceNow()), (last?.place ?? 0) + 1);

const pause = (milliseconds: number) =>
  new Promise<void>((resolve) => {
    setTimeout(resolve, milliseconds);
  });

function codeOf(error: unknown): string {
  return (error instanceof Error && error.message) || 'REQUEST_FAILED';
}
