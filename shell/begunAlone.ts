import type { OutboxItem } from '@/cloud/outbox/outboxItems';
import { aloneKey, outboxKey } from '@/cloud/outbox/outboxKey';
import { outboxStorage } from '@/cloud/outbox/outboxStorage';
import { aiOptionalSources, aiPreferences, defaultAiConsent } from '@/domain/ai/aiConsent';
import { deviceNow } from '@/domain/base/clocks';
import { fieldsOf, isPerson } from '@/domain/base/shapes';
import type { AccountPair } from '@/domain/records/account';
import type { PairState, Person } from '@/domain/records/pairState';
import { deviceValueKey, readDeviceJson } from '@/host/device/deviceValues';
import { type DeviceStorage, orNothing, UNREADABLE } from '@/platform/storage/storageTypes';
import { goesAlong, isForAnybody, isForPartner } from '@/store/actionMeanings';
import type { StoreAction } from '@/store/actions';
import { inOtherSlots } from '@/store/otherSlots';
import { entryRecords, isPrivate, savedEntry } from '@/store/privateEntries';
import { passedOn, syncResources } from '@/store/resources';

/**
 * Somebody writes without a connection, and is in another pair when the connection is back: they have accepted an
 * invitation on another phone, say. What they have written still waits in the outbox of the pair before. This moves a
 * part of it into the outbox of the new pair:
 *
 * - what they have made while they were alone
 * - from every pair, their private entries and whatever they have refused, such as adult content
 * - from every pair, what they have said to somebody, unless they are with another partner now. If that one is gone, the
 *   server refuses it, and they find their words marked as not sent
 */

type Place = { userId: string; pairId: string; person: Person };

/** What the account knows of the partner in a pair. */
export type Company = Pick<AccountPair, 'connected' | 'companion' | 'isNew'>;

/** The pair to which they have come. */
type Present = Place & Pick<Company, 'connected' | 'companion'>;

/** Whether two are in the pair, and it is their common past. Otherwise each of them counts as alone. */
export const isCouple = ({ connected, isNew }: Company) => connected && !isNew;

/** What the device stores of a pair in which somebody counts as alone. */
type Alone = {
  person: Person;
  /** The id of a partner who has left, or who has only just joined. */
  companion?: string;
  /** Ids of the actions that were waiting already when the partner had left. So they weren't done alone. */
  said: string[];
};

/** Stores an `Alone` for somebody who has no partner, or has only just met them. Otherwise removes it. */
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
  // `said` is noted only once, when the partner has left. What is added to `waiting` later was done alone.
  if (known && fieldsOf(readDeviceJson(known)).companion === companion) return;
  const said = companion && !isNew ? waiting.map(({ id }) => id) : [];
  const alone: Alone = { person: place.person, companion, said };
  await storage.setItem(key, JSON.stringify(alone));
}

/** Puts an action into the outbox of a pair that this device doesn't show any more. */
export function keepForLater(storage: DeviceStorage, place: Place, item: OutboxItem): void {
  void outboxStorage(storage, outboxKey(place)).write([{ ...item, place: Number(deviceNow()) }]);
}

/** The ids of the other pairs of which this device still stores an outbox. Gives none when the storage can't be read. */
async function pairsLeft(storage: DeviceStorage, { userId, pairId: own }: Place): Promise<string[]> {
  const all = outboxKey({ userId, pairId: '' });
  const keys = orNothing(await storage.keys()) ?? [];
  const pairs = keys.flatMap((key) => (key.startsWith(all) ? key.slice(all.length).split(':')[0] || [] : []));
  return [...new Set(pairs)].filter((pairId) => pairId !== own);
}

/**
 * Called at a start: moves waiting actions from the outboxes of the person's former pairs into the outbox of this pair. A
 * message that they had begun alone and not sent moves into this pair's dialogue, unless it was for another partner.
 *
 * @param place this pair
 * @param state what this pair has already
 */
export async function bringAlong(storage: DeviceStorage, place: Present, state: PairState): Promise<void> {
  for (const pairId of await pairsLeft(storage, place)) {
    const other = outboxKey({ ...place, pairId });
    const alone: Partial<Alone> = fieldsOf(
      readDeviceJson(orNothing(await storage.getItem(aloneKey({ ...place, pairId })))),
    );
    await bringItems(storage, other, place, alone, state);
    const { person, companion } = alone;
    if (!person || (companion && !mayHear(place, companion))) continue;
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

/** Moves what goes along from the outbox with the key `from` into that of `place`. */
async function bringItems(
  storage: DeviceStorage,
  from: string,
  place: Present,
  { person, said }: Partial<Alone>,
  state: PairState,
): Promise<void> {
  const [left, own] = [outboxStorage(storage, from), outboxStorage(storage, outboxKey(place))];
  const { items } = await left.read();
  const begun = said ? items.filter(({ id }) => !said.includes(id)) : [];
  const chosenAlone = new Set(madeAlone(begun, state, place));
  const moving = new Set([...chosenAlone, ...belongings(items, state), ...wordsFor(items, place)]);
  const going = items.filter((item) => moving.has(item));
  if (going.length === 0) return;
  // The moved actions keep their ids. So the server takes each only once, even if it is still in both outboxes.
  const brought = going.map((item) => {
    // The person may have been "me" in the other pair and be "partner" here. Then "me" and "partner" are exchanged
    // everywhere in the action.
    const slot = ownerOf(item.action) ?? person ?? place.person;
    const action = slot === place.person ? item.action : inOtherSlots(item.action);
    // What was refused since that partner had gone can be sent now that the two are together again.
    const error = action.to === place.companion ? undefined : item.error;
    return { ...item, error, action: chosenAlone.has(item) ? action : allowingNoMore(action, state) };
  });
  await own.write(brought);
  left.remove(
    going.map(({ id }) => id),
    outboxKey(place),
  );
}

/** The slot of whoever has done it, if the action says so. */
function ownerOf(action: StoreAction): Person | undefined {
  if (action.type === 'MESSAGE' || action.type === 'VOICE_SEND') {
    const { from } = action.message;
    return isPerson(from) ? from : undefined;
  }
  return 'person' in action && isPerson(action.person) ? action.person : savedEntry(action)?.owner;
}

/** Whether the person refuses adult content, or that an AI makes activities from what they have shared. */
function isRefusal(action: StoreAction): boolean {
  if (action.type === 'SPARK_ADULT') return action.choice === 'blocked';
  if (action.type !== 'AI_PREFERENCES') return false;
  const { enabled, sources } = action.preferences;
  return !enabled || Object.values(sources).includes(false);
}

/** Changes the AI preferences in an action so that they allow nothing that is refused in this pair. */
function allowingNoMore(action: StoreAction, state: PairState): StoreAction {
  if (action.type !== 'AI_PREFERENCES') return action;
  // With a `source`, the server would change only that one. But `preferences` also says which others the person had
  // switched off in the former pair. Without `source`, the server stores them all.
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

/** The records that an action changes. A message may also forward a record, such as a note: that one is left out. */
function changedBy(action: StoreAction): string[] {
  const shown = 'message' in action ? passedOn(fieldsOf(action.message)) : [];
  return [...syncResources(action)].filter((name) => !shown.includes(name));
}

/**
 * The waiting actions that are sent in the new pair, whatever pair they were done in. They are those by which the person
 * has switched off 18+ or AI selections, and those on private entries that the partner was never shown.
 */
function belongings(items: OutboxItem[], state: PairState): OutboxItem[] {
  const own = new Set(entryRecords(state, isPrivate));
  const latest = new Map(items.map((item) => [item.action.type, item]));
  return items.filter((item) => {
    const { action } = item;
    if (isRefusal(action)) return latest.get(action.type) === item;
    const names = changedBy(action);
    const isOwn = names.some((name) => own.has(name));
    const entry = savedEntry(action);
    if (!entry) return isOwn && !('person' in action) && !isForPartner(action);
    const goes = isPrivate(entry) && (isOwn || goesAlong(action));
    for (const name of names) {
      if (goes) own.add(name);
      else own.delete(name);
    }
    return goes;
  });
}

/**
 * The actions that move into this pair because they were done alone: those that make something new, and changes of
 * records that move as well or are here already. Changes of other records stay in the outbox of the former pair.
 */
function madeAlone(items: OutboxItem[], state: PairState, place: Present): OutboxItem[] {
  const known = recordsHere(state);
  return items.filter(({ action }) => {
    if (isForAnother(action, place)) return false;
    // People count as alone also with a partner who has just joined or left. What they said to that one (`to`) moves, too.
    const isSaid = action.to !== undefined && isForPartner(action);
    // Only records with an id, such as "note:ID". "mood" and "action:TYPE" are none.
    const records = changedBy(action).filter((name) => /^(?!action:).+:/.test(name));
    if (!goesAlong(action) && !isSaid && !records.some((name) => known.has(name))) return false;
    for (const name of records) known.add(name);
    return true;
  });
}

/**
 * The names (as in `syncResources`) of the records that this pair has already, so that changes of them can move here. Those
 * whose id may stand for another record in each pair are left out: what the two have said or done together, and whatever
 * has an id that ends with "me" or "partner".
 */
function recordsHere(state: PairState): Set<string> {
  const moments = state.savedMoments.filter(({ source: { kind } }) => kind === 'own' || kind === 'wish');
  const names = [...entryRecords(state), ...moments.map(({ id }) => `saved-moment:${id}`)];
  return new Set(names.filter((name) => !/:(?:me|partner)$/.test(name)));
}

/** Messages to somebody that can be moved into this pair, and that the person hasn't deleted since. */
function wordsFor(items: OutboxItem[], place: Present): OutboxItem[] {
  const deleted = new Set(items.map(({ action }) => action.type === 'MESSAGE_DELETE' && action.id));
  return items.filter(({ action }) => {
    if (action.type !== 'MESSAGE' && action.type !== 'VOICE_SEND') return false;
    return action.to !== undefined && mayHear(place, action.to) && !deleted.has(action.message.id);
  });
}

/** Whether words for the partner `to` are moved into this pair: only if that one is there, or nobody is. */
const mayHear = ({ connected, companion }: Present, to?: string) => !connected || to === companion;

const isForAnother = (action: StoreAction, place: Present) =>
  isForPartner(action) && !isForAnybody(action) && !mayHear(place, action.to);
