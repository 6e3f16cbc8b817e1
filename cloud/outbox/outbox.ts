import { retryDelay } from '@/cloud/client/retryDelay';
import { hasLocalMedia } from '@/cloud/media/localAddresses';
import { deviceNow } from '@/domain/base/clocks';
import type { OtherWindows } from '@/platform/storage/openWindows';
import type { ActionOf, StoreAction } from '@/store/actions';
import { syncDependsOn } from '@/store/resources';
import {
  forgiveOldRefusals,
  isHopeless,
  isOutage,
  isPermanent,
  nextItem,
  type OutboxItem,
  type SyncStatus,
  withMoves,
} from './outboxItems';
import {
  askedAgain,
  askedFor,
  begun,
  ended,
  forgiven,
  lineLost,
  type OutboxState,
  readBegun,
  refused,
  settled,
  started,
  statusOf,
  stopped,
  triedAgain,
  unreadOutbox,
  waitsLonger,
} from './outboxState';
import { type OutboxStorage, outboxStorage, weightOf } from './outboxStorage';
import { asItStays, hasOwnPlace, messagesDeletedBy, settleSuperseded, withReplaced } from './superseded';
import { createUploadLane } from './uploadLane';

/** What the outbox needs of its surroundings. `Confirmed` is the pair's state as the server has it. */
export type SyncQueueConfig<Confirmed> = {
  /** Where the queue lies in `storage`: `outboxKey` gives one for each user and pair. */
  key: string;
  storage: OutboxStorage;
  /** Asks the server for the pair's state. */
  read(signal: AbortSignal): Promise<Confirmed>;
  /**
   * Uploads the action's photos and recordings and gives it with their new addresses; the same one when it has none.
   */
  upload(action: StoreAction): Promise<StoreAction>;
  /**
   * Sends an action, and gives the pair's state from the reply.
   *
   * @param deletedSince ids of the messages that later actions in the queue delete
   */
  send(id: string, action: StoreAction, deletedSince: string[]): Promise<Confirmed>;
  /** A new random id. */
  id(): string;
  /** Called with each state that the server has sent, before `changed` tells which items are still waiting. */
  base(confirmed: Confirmed): void;
  /** Called at once with every change. The items are the queue's own: only to be read. */
  changed(items: OutboxItem[], status: SyncStatus): void;
  /** The other windows of the same browser. They share the storage, and only one of them sends at a time. */
  windows?: OtherWindows;
  /** Hears of refusals by their code, of outages as "SYNC_RETRY", and of what can't be read as "OUTBOX_UNREADABLE". */
  report?(code: string, refused?: StoreAction): void;
};

/** The outbox of one user in one pair: see `createSyncQueue`. */
export type SyncQueue = {
  /** Reads what an earlier run has left and begins to send it. */
  start(): Promise<void>;
  /**
   * Adds an action, which is sent as soon as possible. Only moves of a game on one phone are held back, to travel
   * together. They are sent after `flushGames`, or with an action that depends on them.
   *
   * @param checkpoint the move ends a round: all moves that are held back can be sent now
   */
  enqueue(action: StoreAction, checkpoint?: boolean): void;
  /**
   * Sends what can be sent, and reads the server's state when there was nothing to send.
   *
   * @param reread whether a flush that is running already has to read the state after this call
   */
  flush(reread?: boolean): Promise<void>;
  /** Reads the server's state. Resolves once that has succeeded, however long the connection is away. */
  ask(): Promise<void>;
  /** Sends the moves that are held back. */
  flushGames(): void;
  /** Called when the person wants it: everything that was refused is sent again. */
  retry(): Promise<void>;
  /** Takes an item out of the queue that was refused for good, since the person has given it up. */
  discard(id: string): Promise<void>;
  /** Called when the connection may be back: a new attempt begins at once. */
  recover(): void;
  stop(): void;
};

type Moves = ActionOf<'LOCAL_GAME_ACTIONS'>;
type Waiting = { resolve(outcome: Promise<void>): void; reject(error: Error): void };

/** Of each of these types one waiting action is enough, whatever its time. */
const ticks = new Set<StoreAction['type']>(['DAILY_TASK_TICK', 'CALENDAR_TICK']);

/** Items with more characters go last: over a slow connection, a long note takes many seconds. */
const HEAVY = 20_000;

/**
 * How often the device is read again when some of its items couldn't be read. Nothing is sent until then, which is 15 s
 * in all. Afterwards the queue goes on without those items, and takes them in should they become readable.
 */
const LOOKS = 5;
const lookDelay = (look: number) => 1000 * Math.min(look + 1, 30);

/** How many milliseconds a flush waits for a new action to be stored on the device. After that it begins anyway. */
const WRITTEN_BY = 300;

/**
 * The outbox: the queue of all that this device has done and the server has not confirmed yet. What it holds shows at
 * once (optimistic updates), and is stored until the server has answered. After a lost answer an action is sent again
 * with the same id (an idempotency key), by which the server takes it once.
 *
 * Whatever is to be sent or read, a flush does it. `run` is one flush, `sendAndRead` chooses its items, and `sendItem`
 * sends one of them. The files beside this one each answer a question:
 *
 * - `outboxState.ts`: what is the outbox doing, and what comes after a flush?
 * - `outboxItems.ts`: which item can be sent next, and which has to wait for others?
 * - `superseded.ts`: what needn't be sent any more, since the person has corrected or deleted it?
 * - `uploadLane.ts`: are the photos of an item on the server?
 * - `outboxStorage.ts`: what has the device stored?
 */
export function createSyncQueue<Confirmed>(config: SyncQueueConfig<Confirmed>): SyncQueue {
  const stored = outboxStorage(config.storage, config.key);
  let items: OutboxItem[] = [];
  /** Ids of refused items that were sent again since the person wanted it (`retry`). */
  const retried = new Set<string>();
  /**
   * Ids of the items that are done with, here or in another window: the server has answered, or the person has
   * corrected them, deleted them or given them up. What the disk has says nothing about that: it may lack an item that
   * still waits, or still have one of these.
   */
  const gone = new Set<string>();
  /**
   * Those of `gone` that another window is done with. They stay in `items`, and so on the screen, until this window has
   * the server's state with their effect.
   */
  const settledElsewhere = new Set<string>();
  const { windows } = config;
  const self = windows?.id ?? 'phone';
  /** Whether an item has moves that this window holds back: see `enqueue`. */
  const isHeld = ({ playedIn }: OutboxItem) => playedIn === self;
  /** Two windows never upload the files of one item at the same time. */
  const upload = (action: StoreAction, id: string) => {
    const work = () => config.upload(action);
    return windows && hasLocalMedia(action) ? windows.alone(`upload:${id}`, work) : work();
  };
  const lane = createUploadLane(upload, () => void flush(false));
  /**
   * Whether everything has to wait for items that the device couldn't read yet. One of them may have to be sent first,
   * or belong between two versions of a note.
   */
  const awaitsUnreadable = () => isPartial && looks < LOOKS;
  const waits = (item: OutboxItem) =>
    awaitsUnreadable() || isHeld(item) || settledElsewhere.has(item.id) || lane.waits(item);
  const isSendable = () => nextItem(items, (item) => item.error !== undefined || waits(item)) !== undefined;

  let state: OutboxState = unreadOutbox;
  /** Nothing was added or refused since `tidy` has last found nothing to do. */
  let isTidy = false;
  /** Ends the read of the running flush. Undefined while it sends. */
  let reading: AbortController | undefined;
  /** Callers of `retry` during a flush. They wait for the flush after it, in which everything is tried again. */
  const waiting: Waiting[] = [];
  /** Callers of `ask` whose read has not begun yet. */
  let asking: (() => void)[] = [];
  /** Begins the next flush after a failure. */
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** The device may have items that are missing here: it hasn't been read yet, or some of them couldn't be read. */
  let isPartial = true;
  /** How often the device was read again for such items. */
  let looks = 0;
  let nextLook: ReturnType<typeof setTimeout> | undefined;
  /** Another window tells which items it is done with or, by an empty list, that it has stored something new. */
  const others = windows?.meet(config.key, (settledIds) => {
    for (const id of settledIds) settledElsewhere.add(id);
    forget(settledIds);
    void flush();
  });
  /** Resolves `over` when the queue is stopped. Its flush then gives up the lock, so that another queue can send. */
  let release = () => {};
  const over = new Promise<void>((resolve) => {
    release = resolve;
  });

  const isStopped = () => state.stage === 'stopped';
  const isWorking = () => state.stage === 'resting' || state.stage === 'flushing';

  function publish(next: OutboxState = state): void {
    state = next;
    if (!isStopped()) config.changed([...items], statusOf(state, items.length));
  }

  /** Stores items on the device. Nobody has to wait for it: what finds no room there is kept in memory. */
  async function save(changed = items): Promise<void> {
    // The next queue may have taken over the items by now, and changed them.
    if (isStopped()) return;
    // What another window is done with has been removed from the device already.
    const own = changed.filter(({ id }) => !settledElsewhere.has(id));
    if (await stored.write(own, items)) others?.tell([]);
    publish();
  }

  function forget(ids: readonly string[]): void {
    for (const id of ids) gone.add(id);
    stored.remove(ids);
  }

  /** These items are done with. The other windows hear of it. */
  function settle(ids: string[]): void {
    forget(ids);
    others?.tell(ids);
  }

  /**
   * Takes over what the device has: what an earlier run has left, and what other windows have added or changed.
   *
   * @param again whether to try also the items that were given up as unreadable
   */
  async function takeIn(again = false): Promise<{ damaged: boolean }> {
    const before = new Map(items.map((item) => [item.id, { ...item }]));
    const openBefore = await windows?.open();
    const left = await stored.read(again);
    // A window that closes during the read still counts as open: it may have stored more moves after they were read.
    const open = new Set([...(openBefore ?? []), ...((await windows?.open()) ?? [])]);
    if (isStopped()) return left;
    const there = new Map(left.items.map((item) => [item.id, item]));
    for (const item of items) {
      const [known, theirs] = [before.get(item.id), there.get(item.id)];
      // An item that this window has changed during the read is newer than what was read, and stays as it is.
      if (theirs && item.action === known?.action && item.error === known.error) adopt(item, theirs);
      there.delete(item.id);
    }
    // The device still has these earlier versions, but a newer one is sent in their place.
    for (const id of left.items.flatMap(({ insteadOf = [] }) => insteadOf)) gone.add(id);
    // While another window is open, nothing new is taken over until all can be read. Otherwise this window might send
    // something that depends on unreadable moves of a game in the other one.
    const isClear = !left.partial || looks >= LOOKS || open.size < 2;
    const others = [...there.values()].filter(({ id }) => isClear && !gone.has(id));
    const played = others.filter(({ playedIn = self }) => playedIn !== self && open.has(playedIn));
    // Moves of a game that is being played in another window are left to that window, with all that depends on them.
    const more = others.filter(({ action }) => !played.some((moves) => syncDependsOn(moves.action, action)));
    // If there are moves among the rest, the window of their game has closed, so they aren't held back any longer.
    for (const item of more) delete item.playedIn;
    if (isPartial) forgiveOldRefusals(more);
    items = inOrder([...items.filter(({ id }) => !gone.has(id) || settledElsewhere.has(id)), ...more]);
    isTidy = false;
    isPartial = left.partial;
    if (isPartial && looks >= LOOKS) stored.giveUp();
    if (isPartial || left.givenUp) lookLater();
    else looks = 0;
    return left;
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

  /**
   * Takes over a state that the server has sent. It has the effect of all that other windows are done with, so those
   * items needn't be shown from the queue any more.
   */
  function confirm(confirmed: Confirmed): void {
    items = items.filter(({ id }) => !settledElsewhere.has(id));
    settledElsewhere.clear();
    config.base(confirmed);
  }

  /**
   * Takes items out of the queue without sending them, or changes them into what is still to be sent.
   *
   * @param given these items, as they were
   * @param left the whole queue as it goes on
   */
  function letGo(given: readonly OutboxItem[], left: OutboxItem[]): void {
    stored.archive(given);
    for (const { id } of given) lane.forget(id);
    items = left;
    // Some stay in the queue under their ids, such as a moment without the photo that was deleted.
    const going = new Set(left.map(({ id }) => id));
    const over = given.filter(({ id }) => !going.has(id));
    for (const { id } of over) gone.add(id);
    // Where a newer version is sent in the place of an earlier one, the device keeps the earlier one until that has
    // been sent: a full disk may not have stored the newer one yet.
    const replaced = new Set(left.flatMap(({ insteadOf = [] }) => insteadOf));
    settle(over.filter(({ id }) => !replaced.has(id)).flatMap(withReplaced));
    if (!items.some(({ error }) => error !== undefined)) state = forgiven(state);
    void save();
  }

  /** Takes out of the queue what the person has corrected or deleted before the server took it. */
  function tidy(): void {
    if (isTidy || awaitsUnreadable()) return;
    const change = settleSuperseded(items, ({ id }) => settledElsewhere.has(id));
    isTidy = !change;
    if (change && !isStopped()) letGo(change.outdated, change.left);
  }

  function retryLater(): void {
    if (isStopped() || timer) return;
    timer = setTimeout(() => {
      timer = undefined;
      void begin();
    }, retryDelay(state.attempts));
    state = waitsLonger(state);
  }

  // Flushing

  async function flush(reread = true): Promise<void> {
    if (state.stage === 'flushing') {
      if (reread) state = askedFor(state, 'read');
    } else if (state.phase !== 'offline') await begin();
  }

  /** Begins a flush unless one is running. Other than `flush`, it does so while the outbox counts as offline, too. */
  async function begin(): Promise<void> {
    if (state.stage === 'resting') await run();
  }

  async function run(): Promise<void> {
    clearTimeout(timer);
    timer = undefined;
    publish(begun(state));
    try {
      // Windows of one browser take turns, and each begins with what the others have stored.
      const shared = async () => {
        await takeIn();
        publish();
        await sendAndRead();
      };
      await (windows?.alone(config.key, () => Promise.race([shared(), over])) ?? sendAndRead());
    } catch (error) {
      publish(refused(state, codeOf(error)));
      retryLater();
    }
    const [next, then] = ended(state, isSendable());
    publish(next);
    if (then === 'flush') void begin();
    if (then !== 'retry') return;
    const outcome = retry();
    for (const { resolve } of waiting.splice(0)) resolve(outcome);
  }

  /**
   * Sends what can be sent, each item at most once, and then reads the server's state unless a reply has brought it.
   */
  async function sendAndRead(): Promise<void> {
    const tried = new Set<string>();
    let sent = false;
    while (!isStopped()) {
      tidy();
      const passOver = (each: OutboxItem) => tried.has(each.id) || waits(each);
      const item =
        nextItem(items, (each) => passOver(each) || weightOf(each) > HEAVY) ?? nextItem(items, passOver);
      if (!item) break;
      tried.add(item.id);
      if (item.error) publish(triedAgain(state));
      const outcome = await sendItem(item);
      if (outcome === 'ended') return;
      sent ||= outcome === 'sent';
    }
    if (isStopped()) return;

    const read =
      !sent || state.asked.read || state.failed || asking.length || settledElsewhere.size
        ? await readState()
        : {};
    if (read === 'ended') return;
    const errors = items.flatMap(({ error }) => error ?? []);
    state = settled(state, errors[0], read.code);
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
      item.action = asItStays(uploaded, later);
      item.tried = true;
      void save([item]);
      const reply = await config.send(item.id, item.action, messagesDeletedBy(later));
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

  function refuse(item: OutboxItem, reason: string): 'refused' | 'ended' {
    if (isOutage(reason)) {
      loseConnection(reason);
      return 'ended';
    }
    item.error = reason;
    isTidy = false;
    state = refused(state, reason);
    // The person has had it sent again, in vain. If no record on the screen stands for it, they can neither correct nor
    // delete it, so it is given up.
    if (isPermanent(reason) && retried.has(item.id) && !hasOwnPlace(item.action)) drop(item);
    tidy();
    void save();
    config.report?.(reason, item.action);
    publish();
    return 'refused';
  }

  const drop = (given: OutboxItem) =>
    letGo(
      [given],
      items.filter((item) => item !== given),
    );

  function loseConnection(reason: string): void {
    config.report?.('SYNC_RETRY');
    publish(lineLost(state, reason));
    retryLater();
  }

  async function readState(): Promise<'ended' | { code?: string }> {
    publish(readBegun(state));
    reading = new AbortController();
    const { signal } = reading;
    const isOver = () => signal.aborted || isStopped();
    let asked = asking;
    asking = [];
    try {
      const confirmed = await config.read(signal);
      if (isOver()) return 'ended';
      confirm(confirmed);
      for (const answered of asked) answered();
      asked = [];
      return {};
    } catch (error) {
      if (isOver()) return 'ended';
      const reason = codeOf(error);
      if (!isOutage(reason)) return { code: reason };
      loseConnection(reason);
      return 'ended';
    } finally {
      reading = undefined;
      // Those whose question wasn't answered wait for the next read.
      asking.push(...asked);
    }
  }

  // Adding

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

  // Trying again

  async function retry(): Promise<void> {
    if (!isWorking()) return;
    if (state.stage === 'flushing') {
      publish(askedFor(state, 'retry'));
      return new Promise<void>((resolve, reject) => waiting.push({ resolve, reject }));
    }
    releaseMoves();
    lane.hurry();
    for (const item of items) {
      if (item.error) retried.add(item.id);
      delete item.error;
    }
    void save();
    state = askedAgain(state);
    await begin();
  }

  return {
    async start() {
      const { damaged } = await takeIn();
      if (isStopped()) return;
      publish(
        started(
          state,
          items.some(({ error }) => error !== undefined),
        ),
      );
      if (damaged || isPartial) config.report?.('OUTBOX_UNREADABLE');
      void save();
      void begin();
    },
    enqueue,
    flush,
    ask: () =>
      new Promise((resolve) => {
        asking.push(resolve);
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
      } else void begin();
    },
    stop() {
      state = stopped(state);
      others?.leave();
      release();
      lane.hurry();
      reading?.abort();
      clearTimeout(timer);
      clearTimeout(nextLook);
      for (const { reject } of waiting.splice(0)) reject(new Error('QUEUE_STOPPED'));
    },
  };
}

/** Takes over what another window has stored about an item since, such as its refusal. */
function adopt(item: OutboxItem, { action, error, tried, insteadOf, place }: OutboxItem): void {
  if (JSON.stringify(item.action) !== JSON.stringify(action)) item.action = action;
  if (error) item.error = error;
  else delete item.error;
  if (tried) item.tried = true;
  if (insteadOf) Object.assign(item, { insteadOf, place });
}

const inOrder = (items: OutboxItem[]) => items.sort((a, b) => (a.place ?? 0) - (b.place ?? 0));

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
