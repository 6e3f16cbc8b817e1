import type { Person } from '@/domain/base/common';
import type { SharedEvent } from '@/domain/records/calendar';
import type { SavedMoment } from '@/domain/records/moments';
import { apartSource, savedMomentId } from '@/domain/space/savedMomentId';
import type { SharedState } from '@/server/functions/pairs/state/sharedState';

/** How a field of the state is taken out when somebody goes, and put in where they come. `belongings.ts` says which are. */

export type Field = keyof SharedState;

/**
 * How much of a pair goes along with somebody: always what is theirs alone (`own`), and from where nobody else has lived also what
 * they have made for two (`all`).
 */
export type Extent = 'own' | 'all';

/** Somebody who goes. */
export type Going = {
  slot: Person;
  extent: Extent;
  state: SharedState;
  /** Of the entries in the calendar that go along. */
  eventIds: () => Set<string>;
  /** Of the photos in saved moments. */
  mediaIds: () => Set<string>;
};

/** Somebody who comes with something, maybe into the other slot. */
export type Coming = {
  from: Person;
  to: Person;
  /** A record as it reads in their new slot. */
  inSlots: <Entry extends object>(entry: Entry) => Entry;
  /** By list, what has become of the ids of records that have come along. */
  names: Map<Field, Map<string, string>>;
  /** What such a record is called there. */
  idOf: (list: Field, id: string) => string;
};

export type Rule<Value> = {
  /** Some of it is always theirs. Of all else nobody takes anything along out of a pair. */
  own?: true;
  /** @param fresh what a pair has that hasn't done anything yet */
  divide: (value: Value, going: Going, fresh: Value) => [goes: Value, stays: Value];
  joins: (there: Value, brought: Value, coming: Coming, field: Field) => Value;
};

type Entry = {
  id: string;
  createdAt?: number;
  visibility?: 'shared' | 'private';
  owner?: Person;
};

export const isPrivate = ({ visibility }: Pick<Entry, 'visibility'>) => visibility === 'private';

export const isTheirs = (entry: Partial<Entry>, { slot, extent }: Pick<Going, 'slot' | 'extent'>): boolean =>
  isPrivate(entry) ? entry.owner === slot : extent === 'all';

/** With their birthday: what they have corrected about it holds wherever they are. */
export const isTheirEvent = (event: SharedEvent, going: Pick<Going, 'slot' | 'extent'>): boolean =>
  event.profileKey === `birthday:${going.slot}` || isTheirs(event, going);

/** Something that is of one piece. */
export const whole = <Value>(joins: Rule<Value>['joins']): Rule<Value> => ({
  divide: (value, _, fresh) => [value, fresh],
  joins,
});

/** Something that each of the two has. */
export const ofEach = <Value, Values extends Partial<Record<Person, Value>>>(
  join: (there: Values[Person], brought: Values[Person]) => Values[Person],
  { own }: Pick<Rule<Values>, 'own'> = {},
): Rule<Values> => ({
  own,
  divide: (values, { slot }, fresh) => [{ ...values }, { ...values, [slot]: fresh[slot] }],
  joins: (there, brought, { from, to }) => ({ ...there, [to]: join(there[to], brought[from]) }),
});

export const newer =
  <Time extends string>(time: Time) =>
  <Each extends Record<Time, number> | null | undefined>(there: Each, brought: Each): Each =>
    there && (!brought || there[time] >= brought[time]) ? there : brought;

/** A list of records with ids. */
export function records<Each extends Entry>({
  own,
  goes = isTheirs,
  leaving = (record) => record,
  arriving = (record) => record,
  place = 'by age',
}: {
  own?: true;
  goes?: (record: Each, going: Going) => boolean;
  leaving?: (record: Each, going: Going) => Each;
  /** Nothing where the one that stands there holds for both. */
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
        // Earlier versions have copied records: one that was made at the same moment is an old version of what stands there.
        if (other && !isPrivate(record) && !isAnother(other, record)) return [];
        // A search for an id finds only the first one that has it.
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

/** Both may have kept something of the same date, each in their own words. */
export function arrivingMoment(
  moment: SavedMoment,
  standing: Map<string, SavedMoment>,
  { to, names, idOf }: Coming,
): SavedMoment {
  const { kind, id } = moment.source;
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

export function divided<Value>(
  values: Record<string, Value>,
  isOne: (key: string) => boolean,
): [Record<string, Value>, Record<string, Value>] {
  const [those, others] = [true, false].map((wanted) =>
    Object.fromEntries(Object.entries(values).filter(([key]) => isOne(key) === wanted)),
  );
  return [those ?? {}, others ?? {}];
}
