import { aloneKey } from '@/cloud/outbox/outboxKey';
import { serverNow } from '@/domain/base/clocks';
import type { Person } from '@/domain/base/common';
import { fieldsOf, isRecord } from '@/domain/base/shapes';
import type { PairState } from '@/domain/records/pairState';
import type { RecentActivity } from '@/domain/records/preferences';
import { type DeviceStorage, UNREADABLE, type Unreadable } from '@/platform/storage/storageTypes';
import type { StoreAction } from '@/store/actions';
import { recordSparkView, restoreActivitySpark } from '@/store/favourites';
import type { DeviceValues } from '@/store/storeContext';
import { restoreBoardView } from '@/store/wishes/boardGeometry';

const LONGEST_KEY = 20_000;
const LONGEST_DRAFT = 3000;
const AGAIN = 5000;
const GIVEN_UP = 3 * AGAIN;

/**
 * The names of the drafts that move with a person to a new pair: drafts of something new, such as a note or a wish, and
 * changes to existing notes and wishes.
 */
const ofNoPair = /^draft:(?:my-nuances:v1|(?:note|wish):v1:(?:new|existing:).*|moment:v1:own)$/;
/**
 * An id that ends with `:me` or `:partner` names another record in each pair, so its draft isn't taken to a new pair.
 */
const ofOneSlot = /%3A(?:me|partner)$/;

/**
 * Changes the draft of a note that was begun for a former partner, so that the new partner doesn't get to see it when
 * the editor saves it. It becomes private, unless the saved note was shared before the draft was begun.
 */
function unshown(draft: string): string {
  const { visibility, ...note } = fieldsOf(readDeviceJson(draft));
  if (visibility !== 'shared') return draft;
  const { visibility: before = 'shared' } = fieldsOf(note.base ?? { visibility: 'private' });
  return JSON.stringify({ ...note, visibility: before });
}

/**
 * Whether the person never had a partner in their earlier pair. Then a draft from there was meant for a future partner.
 *
 * @param alone what this device has stored about that pair, as JSON. It names a `companion` if there was a partner
 */
function isForWhoeverComes(alone: string | null): boolean {
  const noted = readDeviceJson(alone);
  return isRecord(noted) && !noted.companion;
}

export const deviceValueKey = (userId: string, pairId: string, person: Person, name: string) =>
  `brenta-device:${userId}:${pairId}:${person}:${name}`;

/**
 * The texts that one person keeps on this device for one pair. A write-behind cache: values are read and changed in
 * memory, and written to the device's storage a little later.
 */
export function createDeviceValues(
  storage: DeviceStorage,
  userId: string,
  pairId: string,
  person: Person,
): DeviceValues {
  const values = new Map<string, string | null>();
  const listeners = new Map<string, Set<() => void>>();
  const reads = new Map<string, Promise<void>>();
  /** By name, the newest write to the device's storage that hasn't ended yet. */
  const writes = new Map<string, Promise<void>>();
  const keyOf = (name: string) => deviceValueKey(userId, pairId, person, name);

  function change(name: string, value: string | null): void {
    values.set(name, value);
    for (const listener of [...(listeners.get(name) ?? [])]) listener();
  }

  async function write(name: string, value: string | null): Promise<void> {
    // A newer value has been set since. It has a write of its own, which comes next.
    if (values.get(name) !== value) return;
    await (value === null ? storage.removeItem(keyOf(name)) : storage.setItem(keyOf(name), value));
  }

  /** Moves the draft with this name over from the person's earlier pair. */
  async function bringAlong(name: string): Promise<string | null | Unreadable> {
    if (!ofNoPair.test(name) || ofOneSlot.test(name)) return null;
    const mine = `brenta-device:${userId}:`;
    const keys = await storage.keys();
    if (keys === UNREADABLE) return UNREADABLE;
    const earlier = keys.find((key) => key.startsWith(mine) && key.endsWith(`:${name}`));
    const draft = earlier ? await storage.getItem(earlier) : null;
    const alone = earlier
      ? await storage.getItem(aloneKey({ userId, pairId: earlier.slice(mine.length).split(':', 1)[0] ?? '' }))
      : null;
    if (draft === UNREADABLE || alone === UNREADABLE) return UNREADABLE;
    if (!earlier || draft === null || values.has(name)) return null;
    const own = name.startsWith('draft:note:') && !isForWhoeverComes(alone) ? unshown(draft) : draft;
    const moved = storage.setItem(keyOf(name), own);
    await Promise.all([moved, storage.removeItem(earlier, [keyOf(name)])]);
    return own;
  }

  async function read(name: string): Promise<void> {
    const stored = (await storage.getItem(keyOf(name))) ?? (await bringAlong(name));
    if (values.has(name)) return;
    // The device can't give the stored value right now. It is read again later, and subscribers get it then.
    if (stored === UNREADABLE) setTimeout(() => void load(name), AGAIN);
    else change(name, stored);
  }

  function load(name: string): Promise<void> {
    if (values.has(name)) return Promise.resolve();
    const reading = reads.get(name) ?? read(name).finally(() => reads.delete(name));
    reads.set(name, reading);
    return reading;
  }

  return {
    get: (name) => values.get(name),
    set(name, value) {
      change(name, value);
      const previous = writes.get(name);
      const written = previous ? previous.then(() => write(name, value)) : write(name, value);
      writes.set(name, written);
      void written.then(() => {
        if (writes.get(name) === written) writes.delete(name);
      });
    },
    subscribe(name, listener) {
      const watching = listeners.get(name) ?? new Set();
      listeners.set(name, watching.add(listener));
      void load(name);
      return () => {
        watching.delete(listener);
        if (!watching.size && listeners.get(name) === watching) listeners.delete(name);
      };
    },
    load,
  };
}

/**
 * Waits until the stored value is known, or until that has taken too long. To be called before a value is changed that
 * the device may not have read yet: the new one would take its place, and what was stored would be lost.
 */
export async function whenRead({ get, load, subscribe }: DeviceValues, name: string): Promise<void> {
  await load(name);
  if (get(name) !== undefined) return;
  await new Promise<void>((resolve) => {
    const timer = setTimeout(resolve, GIVEN_UP);
    const stop = subscribe(name, () => {
      clearTimeout(timer);
      stop();
      resolve();
    });
  });
}

export function readDeviceJson(text?: string | null): unknown {
  if (!text) return undefined;
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** The suggestions that the person has seen on this device, if there is a list of them. */
export function deviceRecent(text: string | null | undefined, person: Person): RecentActivity[] | undefined {
  const stored = readDeviceJson(text);
  return Array.isArray(stored)
    ? restoreActivitySpark({ recent: { [person]: stored } }).recent[person]
    : undefined;
}

/**
 * The state with all suggestions that the person has seen on this device. The state that screens get is a little behind
 * and may lack the newest of these suggestions.
 */
export function withSeenHere(state: PairState, { get }: Pick<DeviceValues, 'get'>): PairState {
  const { activePerson, activitySpark } = state;
  const seen = deviceRecent(get('recent'), activePerson);
  if (!seen) return state;
  const recent = { ...activitySpark.recent, [activePerson]: seen };
  return { ...state, activitySpark: { ...activitySpark, recent } };
}

const BEGUN = 'begun-answers';
const MOST_BEGUN = 20;

/** The keys of the answers that are typed in part, the newest first. */
export function begunAnswers({ get }: Pick<DeviceValues, 'get'>): string[] {
  const stored = readDeviceJson(get(BEGUN));
  return Array.isArray(stored) ? stored.filter((key) => typeof key === 'string') : [];
}

function noteBegun(deviceValues: DeviceValues, key: string, isBegun: boolean): void {
  const begun = begunAnswers(deviceValues);
  if (begun.includes(key) === isBegun) return;
  const others = begun.filter((each) => each !== key);
  deviceValues.set(BEGUN, JSON.stringify((isBegun ? [key, ...others] : others).slice(0, MOST_BEGUN)));
}

/**
 * Carries out an action that concerns only this device. Returns false and does nothing if `action` isn't one of these.
 *
 * @param state as this device shows it
 */
export function applyDeviceAction(
  deviceValues: DeviceValues,
  state: PairState,
  action: StoreAction,
): boolean {
  const { activePerson } = state;
  switch (action.type) {
    case 'QUESTION_DRAFT': {
      const { person, key, text } = action;
      if (person !== activePerson || !key || key.length > LONGEST_KEY || text.length > LONGEST_DRAFT)
        return true;
      // An empty text hides the draft that an older version of the application has left in the pair's state.
      const hides = Boolean(state.questionDrafts[key]?.[person]);
      deviceValues.set(`draft:${key}`, text || (hides ? '' : null));
      noteBegun(deviceValues, key, Boolean(text));
      return true;
    }
    case 'SPARK_SEEN': {
      const known = withSeenHere(state, deviceValues);
      const seen = recordSparkView(known, action.person, action.key, action.now ?? serverNow());
      if (seen !== known) {
        deviceValues.set('recent', JSON.stringify(seen.activitySpark.recent[activePerson]));
      }
      return true;
    }
    case 'WISH_BOARD_VIEW':
      deviceValues.set('board-view', JSON.stringify(restoreBoardView(action.view)));
      return true;
    default:
      return false;
  }
}
