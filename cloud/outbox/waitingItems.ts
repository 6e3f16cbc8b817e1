import { deviceNow } from '@/domain/base/clocks';
import type { OtherWindows } from '@/platform/storage/openWindows';
import type { ActionOf, StoreAction } from '@/store/actions';
import { syncDependsOn } from '@/store/resources';
import { forgiveOldRefusals, inOrder, type OutboxItem, withMoves } from './outboxItems';
import { type OutboxStorage, outboxStorage } from './outboxStorage';
import { settleSuperseded, withReplaced } from './superseded';

export type WaitingItemsConfig = {
  /** Where the queue lies in `storage`: `outboxKey` gives one for each user and pair. */
  key: string;
  storage: OutboxStorage;
  /** A random id for a new item. */
  id(): string;
  /** The other windows of the same browser. They share the storage, and only one of them sends at a time. */
  windows?: OtherWindows;
};

type Listener = {
  /** Something has changed in what waits, or in whether it is stored. */
  changed(): void;
  /** Another window has stored something new, or is done with something. */
  heardOfOthers(): void;
  /** The device was read again for what it couldn't read before. */
  lookedAgain(): void;
};

/**
 * The phone adds a `CALENDAR_TICK` by itself when something is due, such as a reminder. While one waits in the queue,
 * `add` drops any other: if need be, the phone adds a new one later. Nothing adds a `DAILY_TASK_TICK` at present.
 */
const ticks = new Set<StoreAction['type']>(['DAILY_TASK_TICK', 'CALENDAR_TICK']);

/**
 * How often the stored items are read again, within 15 s, when some of them couldn't be read. Nothing is sent before
 * the last of these reads. Then the queue sends the items that it has, and adds the missing ones once they can be read.
 */
const LOOKS = 5;
const lookDelay = (look: number) => 1000 * Math.min(look + 1, 30);

export type WaitingItems = ReturnType<typeof createWaitingItems>;

/**
 * What waits in the outbox: in memory, on the device, and in the other windows of the same browser. `outbox.ts` says when
 * each item is sent, and what the server's answer means.
 */
export function createWaitingItems(config: WaitingItemsConfig, listener: Listener) {
  const { windows } = config;
  /** The id of this window. A phone has only one. */
  const self = windows?.id ?? 'phone';
  const device = outboxStorage(config.storage, config.key);

  let items: OutboxItem[] = [];
  let isStopped = false;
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
  /** Whether `tidy` has nothing to do: it found nothing the last time, and no item was added or refused since. */
  let isTidy = false;

  /** The device may have items that are missing here: it hasn't been read yet, or some of them couldn't be read. */
  let isPartial = true;
  /** How many times in a row the device was read again because some of its items couldn't be read. */
  let looks = 0;
  let nextLook: ReturnType<typeof setTimeout> | undefined;

  /** Another window tells which items it is done with or, by an empty list, that it has stored something new. */
  const others = windows?.meet(config.key, (settledIds) => {
    for (const id of settledIds) settledElsewhere.add(id);
    forget(settledIds);
    listener.heardOfOthers();
  });
  /** Another window tells which item it is sending. So this one knows that it may have left, also without a connection. */
  const attempts = windows?.meet(`${config.key}:tried`, (ids) => {
    for (const item of items) if (ids.includes(item.id)) item.tried = true;
  });

  /** Whether an item holds moves of a game on one phone that aren't sent yet, since more of them are to come. */
  const isHeld = ({ playedIn }: OutboxItem) => playedIn === self;
  /**
   * Whether everything has to wait for items that the device couldn't read yet. One of them may have to be sent before
   * the others, such as an earlier version of a note.
   */
  const awaitsUnreadable = () => isPartial && looks < LOOKS;

  // Adding items

  /** Adds an action, and gives its item. Nothing when it is a tick and another one waits already. */
  function add(action: StoreAction): OutboxItem | undefined {
    const moves = action.type === 'LOCAL_GAME_ACTIONS' ? action : undefined;
    if (!moves) {
      // Moves on which this action depends aren't held back any longer: they have to be sent before it.
      for (const item of items) {
        if (isHeld(item) && syncDependsOn(item.action, action)) delete item.playedIn;
      }
      if (ticks.has(action.type) && items.some((item) => item.action.type === action.type)) return undefined;
    }
    const merged = moves && withMerged(moves);
    if (merged) return merged;
    const added = {
      id: config.id(),
      action,
      place: placeAfter(items.at(-1)),
      ...(moves && { playedIn: self }),
    };
    items.push(added);
    isTidy = false;
    return added;
  }

  /** Adds the moves to the last item if that one is held back, too. */
  function withMerged(moves: ActionOf<'LOCAL_GAME_ACTIONS'>): OutboxItem | undefined {
    const last = items.at(-1);
    const merged = last && isHeld(last) ? withMoves(last, moves) : undefined;
    if (merged) items[items.length - 1] = merged;
    return merged;
  }

  /** Lets the moves be sent that were held back. */
  function releaseMoves(): void {
    for (const item of items) if (isHeld(item)) delete item.playedIn;
  }

  // Removing items

  /** Removes items from the device that don't have to be sent any more, and tells the other windows. */
  function settle(ids: string[]): void {
    forget(ids);
    others?.tell(ids);
  }

  function forget(ids: readonly string[]): void {
    for (const id of ids) gone.add(id);
    device.remove(ids);
  }

  /**
   * Takes out what the person has corrected or deleted before the server took it.
   *
   * @returns the items that have left or changed, as they were
   */
  function tidy(): readonly OutboxItem[] {
    if (isTidy || awaitsUnreadable()) return [];
    const change = settleSuperseded(items, ({ id }) => settledElsewhere.has(id));
    isTidy = !change;
    if (!change || isStopped) return [];
    letGo(change.outdated, change.left);
    return change.outdated;
  }

  /**
   * Takes items out without their being sent, or changes them into what is still to be sent.
   *
   * @param outdated these items, as they were
   * @param left all items as they go on
   */
  function letGo(outdated: readonly OutboxItem[], left: OutboxItem[]): void {
    device.archive(outdated);
    items = left;
    // An item that has only changed stays in the queue, such as a moment without the photo that was deleted.
    const staying = new Set(left.map(({ id }) => id));
    const leaving = outdated.filter(({ id }) => !staying.has(id));
    for (const { id } of leaving) gone.add(id);
    // An earlier version stays on the device until the newer one, which is sent in its place, has left the queue: a
    // full device may not have stored the newer one.
    const replaced = new Set(left.flatMap(({ insteadOf = [] }) => insteadOf));
    settle(leaving.filter(({ id }) => !replaced.has(id)).flatMap(withReplaced));
    void save();
  }

  // Storing the items on the device, and reading them from there

  /** Stores items on the device. What finds no room there is kept in memory. */
  async function save(changed = items): Promise<void> {
    // Another queue may have begun in place of the stopped one, and have changed the items on the device.
    if (isStopped) return;
    // What another window is done with has been removed from the device already.
    const own = changed.filter(({ id }) => !settledElsewhere.has(id));
    if (await device.write(own, items)) others?.tell([]);
    listener.changed();
  }

  /**
   * Takes over what the device has: what an earlier run has left, and what other windows have added or changed.
   *
   * @param again whether to try also the items that were given up as unreadable
   * @returns whether all could be read and understood
   */
  async function takeIn(again = false): Promise<boolean> {
    const beforeRead = new Map(items.map((item) => [item.id, { ...item }]));
    const openBefore = await windows?.open();
    const found = await device.read(again);
    // Once another browser window is closed, this one sends its game moves. A window that closes during the read still
    // counts as open, since `found` may lack its last moves.
    const open = new Set([...(openBefore ?? []), ...((await windows?.open()) ?? [])]);
    const isWhole = !found.damaged && !found.partial;
    if (isStopped) return isWhole;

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
    return isWhole;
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
      listener.lookedAgain();
    }, lookDelay(looks));
  }

  return {
    /** All items in their order. The array and the items may change at any time, so only look at them at once. */
    all: (): readonly OutboxItem[] => items,
    isHeld,
    /** Whether an item can't be sent yet, since it is held back, another window is done with it, or others may come. */
    waits: (item: OutboxItem) => awaitsUnreadable() || isHeld(item) || settledElsewhere.has(item.id),
    /** Whether another window has sent something of which this one has no newer state yet. */
    isBehind: () => settledElsewhere.size > 0,
    add,
    releaseMoves,
    save,
    takeIn,
    tidy,

    /** The server may have the item from now on. */
    noteTry(item: OutboxItem): void {
      item.tried = true;
      attempts?.tell([item.id]);
      void save([item]);
    },

    refuse(item: OutboxItem, error: string): void {
      item.error = error;
      isTidy = false;
    },

    /** The server has taken the item. */
    take(item: OutboxItem): void {
      items = items.filter((each) => each !== item);
      settle(withReplaced(item));
    },

    /** Takes out an item that was refused for good. */
    drop(given: OutboxItem): void {
      const left = items.filter((item) => item !== given);
      letGo([given], left);
    },

    /**
     * Called with each newer state from the server. It already contains what other windows have sent, so those items
     * needn't be shown from the queue any more.
     */
    catchUp(): void {
      items = items.filter(({ id }) => !settledElsewhere.has(id));
      settledElsewhere.clear();
    },

    stop(): void {
      isStopped = true;
      others?.leave();
      attempts?.leave();
      clearTimeout(nextLook);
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
