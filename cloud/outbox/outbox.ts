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

export type SyncQueueConfig<Confirmed> = {
  /** Of the queue in the storage: one for each user and pair. */
  key: string;
  storage: OutboxStorage;
  /** What the server has. */
  read(signal: AbortSignal): Promise<Confirmed>;
  /** The action with its photos and recordings on the server; the same one when it has none. */
  upload(action: StoreAction): Promise<StoreAction>;
  /** @param deletedSince messages that are deleted by what waits behind it */
  send(id: string, action: StoreAction, deletedSince: string[]): Promise<Confirmed>;
  /** A new random id. */
  id(): string;
  /** Takes over what the server has confirmed. */
  base(confirmed: Confirmed): void;
  /** Called at once with every change. The items are the queue's own: only to be read. */
  changed(items: OutboxItem[], status: SyncStatus): void;
  /** Of the same browser, which share the storage. One of them sends at a time. */
  windows?: OtherWindows;
  /** Hears of refusals by their code, of outages as "SYNC_RETRY", and of what can't be read as "OUTBOX_UNREADABLE". */
  report?(code: string, refused?: StoreAction): void;
};

export type SyncQueue = {
  /** Reads what an earlier run has left and begins to send it. */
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

/** Of each of these types one waiting action is enough, whatever its time. */
const ticks = new Set<StoreAction['type']>(['DAILY_TASK_TICK', 'CALENDAR_TICK']);

/** In characters. On a thin line a long note takes many seconds, and what is lighter goes first. */
const HEAVY = 20_000;

/** So often is looked for what can't be read before anything else is sent: for 15 s. Then it is given up. */
const LOOKS = 5;
const lookDelay = (look: number) => 1000 * Math.min(look + 1, 30);

/** An action is written before it is sent, unless the device takes longer than this. */
const WRITTEN_BY = 300;

/**
 * The queue of all that this device has done and the server has not confirmed yet. What it holds shows at once
 * (optimistic updates), and is stored until the server has answered. After a lost answer an action is sent again with
 * the same id (an idempotency key), by which the server takes it once.
 */
export function createSyncQueue<Confirmed>(config: SyncQueueConfig<Confirmed>): SyncQueue {
  const stored = outboxStorage(config.storage, config.key);
  let items: OutboxItem[] = [];
  /** Ids of what the person has had sent once more. */
  const retried = new Set<string>();
  /**
   * Ids of what was answered, given up or corrected, here or in another window. Nothing else makes an item leave the queue:
   * that the disk doesn't show it proves nothing. And what a full disk still has of these comes back to nobody.
   */
  const gone = new Set<string>();
  /** Of these, what another window has settled. It shows until the server's state says so. */
  const settledElsewhere = new Set<string>();
  const { windows } = config;
  const self = windows?.id ?? 'phone';
  /** Moves are held back until a checkpoint. */
  const isHeld = ({ playedIn }: OutboxItem) => playedIn === self;
  const upload = (action: StoreAction, id: string) => {
    const work = () => config.upload(action);
    return windows && hasLocalMedia(action) ? windows.alone(`upload:${id}`, work) : work();
  };
  const lane = createUploadLane(upload, () => void flush(false));
  /** What can't be read yet may have to go first, or stand between two versions of a note. */
  const mayFollow = () => isPartial && looks < LOOKS;
  const waits = (item: OutboxItem) =>
    mayFollow() || isHeld(item) || settledElsewhere.has(item.id) || lane.waits(item);
  const isSendable = () => nextItem(items, (item) => item.error !== undefined || waits(item)) !== undefined;

  let state: OutboxState = unreadOutbox;
  /** Nothing was added or refused since `tidy` has last looked. */
  let isTidy = false;
  /** The read in the running flush. */
  let reading: AbortController | undefined;
  /** Who has called `retry` during a flush, and waits for the one after it. */
  const waiting: Waiting[] = [];
  /** Callers of `ask` whose request is still to be sent. */
  let asking: (() => void)[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** The device may have more: something couldn't be read yet, and is looked for again after a while. */
  let isPartial = true;
  let looks = 0;
  let nextLook: ReturnType<typeof setTimeout> | undefined;
  const others = windows?.meet(config.key, (settledIds) => {
    for (const id of settledIds) settledElsewhere.add(id);
    forget(settledIds);
    void flush();
  });
  /** Resolves `over` when the queue is stopped: it gives up its lock then, and the next queue can begin. */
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

  /** Nobody has to wait for it: what the device has no room for is kept in memory. */
  async function save(changed = items): Promise<void> {
    // The next queue may have read by now what this one has left.
    if (isStopped()) return;
    const own = changed.filter(({ id }) => !settledElsewhere.has(id));
    if (await stored.write(own, items)) others?.tell([]);
    publish();
  }

  function forget(ids: readonly string[]): void {
    for (const id of ids) gone.add(id);
    stored.remove(ids);
  }

  /** They had their answer, or the person has given them up. */
  function settle(ids: string[]): void {
    forget(ids);
    others?.tell(ids);
  }

  /** Takes over what the device has: what an earlier run has left, and what other windows have added or changed. */
  async function takeIn(again = false): Promise<{ damaged: boolean }> {
    const before = new Map(items.map((item) => [item.id, { ...item }]));
    const openBefore = await windows?.open();
    const left = await stored.read(again);
    // One that closes meanwhile may have added to its game since it was read.
    const open = new Set([...(openBefore ?? []), ...((await windows?.open()) ?? [])]);
    if (isStopped()) return left;
    const there = new Map(left.items.map((item) => [item.id, item]));
    for (const item of items) {
      const [known, theirs] = [before.get(item.id), there.get(item.id)];
      // What has changed here meanwhile is newer.
      if (theirs && item.action === known?.action && item.error === known.error) adopt(item, theirs);
      there.delete(item.id);
    }
    for (const id of left.items.flatMap(({ insteadOf = [] }) => insteadOf)) gone.add(id);
    // As long as some can't be read, nobody can tell what follows from a game that goes on elsewhere.
    const isClear = !left.unread || looks >= LOOKS || open.size < 2;
    const others = [...there.values()].filter(({ id }) => isClear && !gone.has(id));
    const played = others.filter(({ playedIn = self }) => playedIn !== self && open.has(playedIn));
    // What follows from a game that goes on elsewhere is left to that window as well.
    const more = others.filter(({ action }) => !played.some((moves) => syncDependsOn(moves.action, action)));
    for (const item of more) delete item.playedIn;
    if (isPartial) forgiveOldRefusals(more);
    items = inOrder([...items.filter(({ id }) => !gone.has(id) || settledElsewhere.has(id)), ...more]);
    isTidy = false;
    isPartial = left.unread;
    if (isPartial && looks >= LOOKS) stored.giveUp();
    if (isPartial || left.givenUp) lookLater();
    else looks = 0;
    return left;
  }

  function lookLater(): void {
    nextLook ??= setTimeout(async () => {
      nextLook = undefined;
      looks += 1;
      await takeIn(true);
      publish();
      if (isSendable()) void flush(false);
    }, lookDelay(looks));
  }

  /** The server's state holds all that was settled by then. */
  function confirm(confirmed: Confirmed): void {
    items = items.filter(({ id }) => !settledElsewhere.has(id));
    settledElsewhere.clear();
    config.base(confirmed);
  }

  function letGo(given: readonly OutboxItem[], left: OutboxItem[]): void {
    stored.archive(given);
    for (const { id } of given) lane.forget(id);
    items = left;
    // Of some a part goes on.
    const going = new Set(left.map(({ id }) => id));
    const over = given.filter(({ id }) => !going.has(id));
    for (const { id } of over) gone.add(id);
    // An earlier version leaves with the one that has taken its place: a full disk may not have that yet.
    const replaced = new Set(left.flatMap(({ insteadOf = [] }) => insteadOf));
    settle(over.filter(({ id }) => !replaced.has(id)).flatMap(withReplaced));
    if (!items.some(({ error }) => error !== undefined)) state = forgiven(state);
    void save();
  }

  /** Lets go of what the person has corrected or deleted before the server took it. */
  function tidy(): void {
    if (isTidy || mayFollow()) return;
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

  async function flush(again = true): Promise<void> {
    if (state.stage === 'flushing') {
      if (again) state = askedFor(state, 'read');
    } else if (state.phase !== 'offline') await begin();
  }

  /** Also while the outbox counts as offline. */
  async function begin(): Promise<void> {
    if (state.stage === 'resting') await run();
  }

  async function run(): Promise<void> {
    clearTimeout(timer);
    timer = undefined;
    publish(begun(state));
    try {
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
    if (state.unread || !errors.every(isPermanent)) retryLater();
  }

  async function sendItem(item: OutboxItem): Promise<'sent' | 'refused' | 'waits' | 'ended'> {
    try {
      const uploaded = await lane.uploaded(item);
      if (isStopped()) return 'ended';
      // It may have been deleted meanwhile.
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
    // Nothing on the screen stands for it, so there is nothing that the person could mend or delete.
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
      asking.push(...asked);
    }
  }

  // Adding

  function enqueue(action: StoreAction, checkpoint = false): void {
    if (!isWorking()) return;
    const moves = action.type === 'LOCAL_GAME_ACTIONS' ? action : undefined;
    if (!moves) {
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
    // What is sent brings the newest state back as well.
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

/** What another window has found out about an item. */
function adopt(item: OutboxItem, { action, error, tried, insteadOf, place }: OutboxItem): void {
  if (JSON.stringify(item.action) !== JSON.stringify(action)) item.action = action;
  if (error) item.error = error;
  else delete item.error;
  if (tried) item.tried = true;
  if (insteadOf) Object.assign(item, { insteadOf, place });
}

const inOrder = (items: OutboxItem[]) => items.sort((a, b) => (a.place ?? 0) - (b.place ?? 0));

/** After the last item, and by the clock, so that the items of all windows can be put in order. */
const placeAfter = (last: OutboxItem | undefined) => Math.max(Number(deviceNow()), (last?.place ?? 0) + 1);

const pause = (milliseconds: number) =>
  new Promise<void>((resolve) => {
    setTimeout(resolve, milliseconds);
  });

function codeOf(error: unknown): string {
  return (error instanceof Error && error.message) || 'REQUEST_FAILED';
}
