import type { Person } from '@/domain/base/common';
import type { SharedEvent } from '@/domain/records/calendar';
import type { SavedMoment } from '@/domain/records/moments';
import { apartSource, savedMomentId } from '@/domain/space/savedMomentId';
import type { SharedState } from '@/server/functions/pairs/state/sharedState';

/**
 * The rules by which a field of a pair's state is divided when somebody goes to another pair, and joined with the same
 * field there. `belongings.ts` says which field has which rule.
 */

export type Field = keyof SharedState;

/**
 * How much goes along with somebody. From a pair that they had with a partner it is only what is their own, such as
 * private notes. From one in which they were alone it is all that they have made, also what is meant for two.
 */
export type Extent = 'own' | 'all';

export type Rule<Value> = {
  /** Part of the field is one person's own, so the rule also holds for the extent `own`. */
  own?: true;
  /** @param fresh the value that the field has in a pair that hasn't done anything yet */
  divide: (value: Value, going: Going, fresh: Value) => [goes: Value, stays: Value];
  /** Joins the field's value in the pair with the one that a newcomer has brought along. */
  joins: (there: Value, brought: Value, coming: Coming, field: Field) => Value;
};

/** Somebody who goes to another pair, and the state of the pair that they leave. */
export type Going = {
  slot: Person;
  extent: Extent;
  state: SharedState;
  /** The ids of the calendar entries that go along. */
  eventIds: () => Set<string>;
  /** The ids of all photos in saved moments. */
  mediaIds: () => Set<string>;
};

/** Somebody who comes into a pair. There they may have the other slot, and what they bring another id. */
export type Coming = {
  from: Person;
  to: Person;
  /** Swaps "me" and "partner" in a value, if the newcomer has another slot in the new pair than in the old one. */
  inSlots: <Value extends object>(value: Value) => Value;
  /**
   * For each list that was joined already: by the old id of a record, its id in the new pair. Where the old id contains
   * "me" or "partner", `inSlots` has swapped these.
   */
  names: Map<Field, Map<string, string>>;
  /** The id that a record of this list has in the new pair. */
  idOf: (list: Field, id: string) => string;
};

// --- Which entries go along with somebody who leaves a pair

type Entry = {
  id: string;
  createdAt?: number;
  visibility?: 'shared' | 'private';
  owner?: Person;
};

export const isPrivate = ({ visibility }: Pick<Entry, 'visibility'>) => visibility === 'private';

const entryGoesAlong = (entry: Partial<Entry>, { slot, extent }: Pick<Going, 'slot' | 'extent'>): boolean =>
  isPrivate(entry) ? entry.owner === slot : extent === 'all';

/** Whoever goes to another pair also takes the calendar entry of their birthday along. */
export const eventGoesAlong = (event: SharedEvent, going: Pick<Going, 'slot' | 'extent'>): boolean =>
  event.profileKey === `birthday:${going.slot}` || entryGoesAlong(event, going);

// --- Rules for dividing the fields of a state, and for joining them

/** For a field that belongs to both. Only somebody who was alone in the pair takes it along, as a whole. */
export const whole = <Value>(joins: Rule<Value>['joins']): Rule<Value> => ({
  divide(value, _, fresh) {
    // Looks into the value, so that a long one is read here (see `reading.ts`), and not in the pair to which it goes.
    Object.keys(Object(value));
    return [value, fresh];
  },
  joins,
});

/** For a field that has a value for each of the two. */
export const ofEach = <Value, Values extends Partial<Record<Person, Value>>>(
  join: (there: Values[Person], brought: Values[Person]) => Values[Person],
  { own }: Pick<Rule<Values>, 'own'> = {},
): Rule<Values> => ({
  own,
  divide: (values, { slot }, fresh) => [{ ...values }, { ...values, [slot]: fresh[slot] }],
  joins: (there, brought, { from, to }) => ({ ...there, [to]: join(there[to], brought[from]) }),
});

/** Of two values the one with the later time. */
export const newer =
  <Time extends string>(time: Time) =>
  <Each extends Record<Time, number> | null | undefined>(there: Each, brought: Each): Each =>
    there && (!brought || there[time] >= brought[time]) ? there : brought;

/** The rule by which a list of records is divided when somebody goes to another pair, and joined with the one there. */
export function records<Each extends Entry>({
  own,
  goes = entryGoesAlong,
  leaving = (record) => record,
  arriving = (record) => record,
  place = 'by age',
}: {
  own?: true;
  goes?: (record: Each, going: Going) => boolean;
  /** Completes a record before it goes along to the new pair, with what only the old pair knows about it. */
  leaving?: (record: Each, going: Going) => Each;
  /** Fits a record into the new pair. Answers nothing for one that the pair doesn't need. */
  arriving?: (record: Each, standing: Map<string, Each>, coming: Coming) => Each | undefined;
  place?: 'by age' | 'last';
} = {}): Rule<Each[]> {
  return {
    own,
    divide(list, going) {
      const gone = new Set(list.filter((record) => goes(record, going)));
      return [[...gone].map((record) => leaving(record, going)), list.filter((record) => !gone.has(record))];
    },
    joins(there, brought, coming, field) {
      const standing = new Map(there.map((record) => [record.id, record]));
      const arrived = brought.flatMap((each) => arriving(coming.inSlots(each), standing, coming) ?? []);
      const taken = new Set([...standing.keys(), ...arrived.map(({ id }) => id)]);
      const ids = new Map<string, string>();
      const added = arrived.flatMap((record) => {
        const other = standing.get(record.id);
        // A shared record may be in this pair already: earlier versions, for example, copied it and kept the original.
        // Then `other` has the same `createdAt`, and stays as it is. A private record is always added, since
        // `withBelongings` has removed all older copies of the newcomer's private records from this pair.
        if (other && !isPrivate(record) && !isAnother(other, record)) return [];
        // Another record has the id already, and a search for it would only find the first of the two.
        let { id } = record;
        while (other && taken.has(id)) id += `~${coming.to}`;
        taken.add(id);
        ids.set(record.id, id);
        return { ...record, id };
      });
      coming.names.set(field, ids);
      if (added.length === 0) return there;
      const all = [...there, ...added];
      return place === 'last' ? all : all.sort((a, b) => (b.createdAt ?? 0) - (a.createdAt ?? 0));
    },
  };
}

const isAnother = (standing: Entry, brought: Entry) => standing.createdAt !== brought.createdAt;

/**
 * Fits a saved moment that a newcomer brings along into the pair. Its id is made from what it is about, such as a wish.
 * If the pair has another moment about the same thing, the newcomer's one gets a different id, so that both stay.
 */
export function arrivingMoment(
  moment: SavedMoment,
  standing: Map<string, SavedMoment>,
  { to, names, idOf }: Coming,
): SavedMoment {
  const { kind, id } = moment.source;
  // The caller has swapped "me" and "partner" in this `id` already, but not in `mediaIds`. So the `id` is looked up in
  // `names`: `idOf`, which is right for `mediaIds`, would swap them back.
  const subject =
    kind === 'wish' ? { ...moment.source, id: names.get('wishes')?.get(id) ?? id } : moment.source;
  const momentId = savedMomentId(subject);
  const other = standing.get(momentId);
  const source = other && isAnother(other, moment) ? apartSource(momentId, to) : subject;
  return {
    ...moment,
    id: savedMomentId(source),
    source,
    mediaIds: moment.mediaIds.map((mediaId) => idOf('memories', mediaId)),
  };
}

/** Two parts of a record: the fields for which `isOne` holds, and the others. */
export function divided<Value>(
  values: Record<string, Value>,
  isOne: (key: string) => boolean,
): [Record<string, Value>, Record<string, Value>] {
  const [those, others] = [true, false].map((wanted) =>
    Object.fromEntries(Object.entries(values).filter(([key]) => isOne(key) === wanted)),
  );
  return [those ?? {}, others ?? {}];
}
