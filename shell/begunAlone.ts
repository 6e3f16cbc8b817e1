import type { OutboxItem } from '@/cloud/outbox/outboxItems';
import { aloneKey, outboxKey } from '@/cloud/outbox/outboxKey';
import { outboxStorage } from '@/cloud/outbox/outboxStorage';
import { aiOptionalSources, aiPreferences, defaultAiConsent } from '@/domain/ai/aiConsent';
import { deviceNow } from '@/domain/base/clocks';
import type { Visibility } from '@/domain/base/common';
import { fieldsOf } from '@/domain/base/shapes';
import type { AccountPair } from '@/domain/records/account';
import type { PairState, Person } from '@/domain/records/pairState';
import { deviceValueKey, readDeviceJson } from '@/host/device/deviceValues';
import { type DeviceStorage, orNothing, UNREADABLE } from '@/platform/storage/storageTypes';
import { goesAlong, isForPartner } from '@/store/actionMeanings';
import type { StoreAction } from '@/store/actions';
import { inOtherSlots } from '@/store/otherSlots';
import { passedOn, syncResources } from '@/store/resources';

/**
 * Somebody waits for a partner, writes without a connection, and is in another pair when it is back: the partner has come,
 * and what they had with somebody else stays aside. What they have made alone and nobody has sent yet goes along to where they
 * are now, and so do their private entries and refusals out of every pair. What they have said, to somebody else or to themselves,
 * stays in the outbox of that pair: see `lateWords.ts`.
 */

type Place = { userId: string; pairId: string; person: Person };

/** Who else is in a pair, or was before they have gone. */
export type Company = Pick<AccountPair, 'connected' | 'companion' | 'isNew'>;

/** Whoever has only just met is still as good as alone: should they part, each takes along what they have made. */
export const isCouple = ({ connected, isNew }: Company) => connected && !isNew;

type Alone = {
  person: Person;
  /** In whose dialogue. What is begun there isn't for another. */
  companion?: string;
  /** Ids of what was waiting by then. People set their clocks, so no time could tell. */
  said: string[];
};

/** Notes whether somebody is alone in their pair, as far as the device knows, and what is waiting there. */
export async function noteCompany(
  storage: DeviceStorage,
  place: Place,
  company: Company,
  waiting: readonly OutboxItem[],
): Promise<void> {
  const key = aloneKey(place);
  const known = await storage.getItem(key);
  if (known === UNREADABLE) return;
  if (isCouple(company)) {
    if (known) await storage.removeItem(key);
    return;
  }
  const { companion, isNew } = company;
  // Somebody may have come and gone while this device was off.
  if (known && fieldsOf(readDeviceJson(known)).companion === companion) return;
  const said = companion && !isNew ? waiting.map(({ id }) => id) : [];
  const alone: Alone = { person: place.person, companion, said };
  await storage.setItem(key, JSON.stringify(alone));
}

/** Puts something into the outbox of a pair that this device doesn't show any more. */
export function keepForLater(storage: DeviceStorage, place: Place, item: OutboxItem): void {
  void outboxStorage(storage, outboxKey(place)).write([{ ...item, place: Number(deviceNow()) }]);
}

/** The other pairs of which this device has kept something that waits. What can't be read stays there until the next start. */
export async function pairsLeft(
  storage: DeviceStorage,
  { userId, pairId: own }: Omit<Place, 'person'>,
): Promise<string[]> {
  const all = outboxKey({ userId, pairId: '' });
  const keys = orNothing(await storage.keys()) ?? [];
  const pairs = keys.flatMap((key) => (key.startsWith(all) ? key.slice(all.length).split(':')[0] || [] : []));
  return [...new Set(pairs)].filter((pairId) => pairId !== own);
}

/**
 * Puts into the outbox and the dialogue of this pair what was begun alone in another one.
 *
 * @param state what this pair has. Some of it may have come along before
 */
export async function bringAlong(
  storage: DeviceStorage,
  place: Place & Pick<Company, 'companion'>,
  state: PairState,
): Promise<void> {
  for (const pairId of await pairsLeft(storage, place)) {
    const other = outboxKey({ ...place, pairId });
    const alone: Partial<Alone> = fieldsOf(
      readDeviceJson(orNothing(await storage.getItem(aloneKey({ ...place, pairId })))),
    );
    await bringItems(storage, other, place, alone, state);
    const { person, companion } = alone;
    if (!person || (companion && !mayHear(place.companion, companion))) continue;
    // What is typed in the dialogue, and what is recorded.
    for (const name of ['dialogue-draft', 'dialogue-voice']) {
      const from = deviceValueKey(place.userId, pairId, person, name);
      const to = deviceValueKey(place.userId, place.pairId, place.person, name);
      const draft = orNothing(await storage.getItem(from));
      if (!draft || (await storage.getItem(to))) continue;
      await storage.setItem(to, draft);
      await storage.removeItem(from, [to]);
    }
  }
}

async function bringItems(
  storage: DeviceStorage,
  from: string,
  place: Place & Pick<Company, 'companion'>,
  { person, said }: Partial<Alone>,
  state: PairState,
): Promise<void> {
  const [left, own] = [outboxStorage(storage, from), outboxStorage(storage, outboxKey(place))];
  const { items } = await left.read();
  const begun = said ? items.filter(({ id }) => !said.includes(id)) : [];
  const chosenAlone = new Set(madeAlone(begun, state, place.companion));
  const moving = new Set([...chosenAlone, ...belongings(items, state)]);
  const made = items.filter((item) => moving.has(item));
  if (made.length === 0) return;
  // With their ids: the server takes each once, should both places still have it.
  const brought = made.map((item) => {
    const slot = person ?? ownerOf(item.action) ?? place.person;
    const action = slot === place.person ? item.action : inOtherSlots(item.action);
    return { ...item, action: chosenAlone.has(item) ? action : allowingNoMore(action, state) };
  });
  await own.write(brought);
  left.remove(
    made.map(({ id }) => id),
    outboxKey(place),
  );
}

const entryIn = (action: StoreAction) =>
  action.type === 'NOTE_SAVE' ? action.note : action.type === 'EVENT_SAVE' ? action.event : undefined;

const ownerOf = (action: StoreAction) => ('person' in action ? action.person : entryIn(action)?.owner);

/** What somebody has allowed may have been refused since, on another phone. */
function isRefusal(action: StoreAction): boolean {
  if (action.type === 'SPARK_ADULT') return action.choice === 'blocked';
  if (action.type !== 'AI_PREFERENCES') return false;
  const { enabled, sources } = action.preferences;
  return !enabled || Object.values(sources).includes(false);
}

/** Whoever refuses one source goes on allowing the others, and may have refused those since. */
function allowingNoMore(action: StoreAction, state: PairState): StoreAction {
  if (action.type !== 'AI_PREFERENCES') return action;
  // Only the last of their refusals goes along, and has all of them.
  const { source: _source, ...whole } = action;
  const { person, preferences } = whole;
  const current = defaultAiConsent(state, person) ?? aiPreferences(state, person);
  const sources = { ...preferences.sources };
  for (const { id } of aiOptionalSources) sources[id] &&= current.sources[id];
  return {
    ...whole,
    preferences: { ...preferences, enabled: preferences.enabled && current.enabled, sources },
  };
}

/** The records to which something is done. What a message passes on stays as it is. */
function changedBy(action: StoreAction): string[] {
  const shown = 'message' in action ? passedOn(fieldsOf(action.message)) : [];
  return [...syncResources(action)].filter((name) => !shown.includes(name));
}

/**
 * What somebody has refused holds wherever they are. What they have written for themselves is theirs, until they show it to the
 * partner.
 */
function belongings(items: OutboxItem[], { notes, sharedEvents }: PairState): OutboxItem[] {
  const namesOf = (kind: string, entries: { id: string; visibility?: Visibility }[]) =>
    entries.flatMap(({ id, visibility }) => (visibility === 'private' ? `${kind}:${id}` : []));
  const own = new Set([...namesOf('note', notes), ...namesOf('event', sharedEvents)]);
  const latest = new Map(items.map((item) => [item.action.type, item]));
  return items.filter((item) => {
    const { action } = item;
    if (isRefusal(action)) return latest.get(action.type) === item;
    const names = changedBy(action);
    const isOwn = names.some((name) => own.has(name));
    const entry = entryIn(action);
    if (!entry) return isOwn && !('person' in action) && !isForPartner(action);
    const isPrivate = entry.visibility === 'private' && (isOwn || goesAlong(action));
    for (const name of names) {
      if (isPrivate) own.add(name);
      else own.delete(name);
    }
    return isPrivate;
  });
}

/** New records, and all that was done to them or to those that are here. Other changes belong to the pair that has these. */
function madeAlone(items: OutboxItem[], state: PairState, companion?: string): OutboxItem[] {
  const made = recordsThatMove(state);
  return items.filter(({ action }) => {
    if (isForAnother(action, companion)) return false;
    // An answer, too, to one who has gone before it was sent.
    const isSaid = action.to !== undefined && isForPartner(action);
    const records = changedBy(action).filter((name) => /^(?!action:).+:/.test(name));
    if (!goesAlong(action) && !isSaid && !records.some((name) => made.has(name))) return false;
    for (const name of records) made.add(name);
    return true;
  });
}

/** By the names that `syncResources` has for them. An id that ends with a slot stands for another record in each pair. */
function recordsThatMove(state: PairState): Set<string> {
  const { messages, notes, wishes, memories, savedMoments, sharedEvents } = state;
  const kinds = {
    message: messages,
    note: notes,
    wish: wishes,
    memory: memories,
    'saved-moment': savedMoments,
    event: sharedEvents,
  };
  const names = Object.entries(kinds).flatMap(([kind, records]) => records.map(({ id }) => `${kind}:${id}`));
  return new Set(names.filter((name) => !/:(?:me|partner)$/.test(name)));
}

/** What was said to a stranger who has gone comes home with whoever has said it. */
const mayHear = (companion?: string, to?: string) => !companion || to === companion;

/** Of what was said while nobody was there, only a secret date is for whoever comes. The rest stays there, as on the server. */
const isForAnybody = ({ type, to }: StoreAction) => type === 'DATE_SURPRISE_CREATE' && !to;

const isForAnother = (action: StoreAction, companion?: string) =>
  isForPartner(action) && !isForAnybody(action) && !mayHear(companion, action.to);
