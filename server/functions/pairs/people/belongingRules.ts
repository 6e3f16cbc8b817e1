import type { Person } from '@/domain/base/common';
import { otherPerson } from '@/domain/pair/persons';
import type { SharedEvent } from '@/domain/records/calendar';
import type { Memory, SavedMoment } from '@/domain/records/moments';
import { withOccasion } from '@/domain/space/readableMoments';
import { apartSource, savedMomentId } from '@/domain/space/savedMomentId';
import type { SharedState } from '@/server/functions/pairs/state/sharedState';
import { inOtherSlots } from '@/store/otherSlots';
import { isPrivate } from '@/store/privateEntries';

/** The rules by which `belongings.ts` decides what goes along with somebody from one pair to another. */

export type Field = keyof SharedState;

/** Somebody on their way from one pair to another. */
export type Move = {
  /** Whether they are "me" or "partner" in the pair that they leave, and in the one to which they come. */
  from: Person;
  to: Person;
  /** The state of the pair that they leave. */
  left: SharedState;
  /** Whether what is shared stays: it belongs to both, or there is no room for it. */
  onlyPrivate: boolean;
  /** The pair that they leave bears two names. */
  isOfTwo: boolean;
  /** One of the two in the new pair is a minor, so dates for adults don't go along. */
  hasMinor: boolean;
  /** By list: the id that each record had, and the one that it has now. */
  ids: Map<Field, Map<string, string>>;
  /** The saved moment with this photo, in the pair that they leave. */
  momentWith: (memoryId: string) => SavedMoment | undefined;
};

/** Answers what both pairs have of a field afterwards. What stays as it is stays the same object. */
export type Rule<Value> = {
  /** The field has what each person has set for themselves. So it also goes along from a common past. */
  isPersonal?: true;
  /** @param fresh the value that the field has in a new pair */
  move: (left: Value, there: Value, move: Move, fresh: Value) => [left: Value, there: Value];
};

const inNewSlots = <Value extends object>(value: Value, { from, to }: Move): Value =>
  from === to ? value : inOtherSlots(value);

// --- Whose a record is

type Entry = { id: string; createdAt?: number; visibility?: 'shared' | 'private'; owner?: Person };

/** Older records don't say whose they are. They go with whoever leaves first. */
const isOwn = ({ owner }: Pick<Entry, 'owner'>, { from }: Move) => (owner ?? from) === from;

export const entryGoes = (entry: Entry, move: Move): boolean =>
  isPrivate(entry) ? entry.owner === move.from : !move.onlyPrivate && isOwn(entry, move);

/** An anniversary, or the partner's birthday, may have been noted or changed for the partner who is left. */
export function eventGoes(event: SharedEvent, move: Move): boolean {
  if (event.profileKey === `birthday:${move.from}` && isOwn(event, move)) return true;
  return entryGoes(event, move) && !event.toPartner;
}

/**
 * A pair has one entry for each birthday and for the anniversary. But what somebody has noted of their own birthday
 * counts for more than what their partner has: it comes before that, and covers it.
 */
export function arrivingEvent(
  event: SharedEvent,
  there: SharedEvent[],
  { to }: Move,
): SharedEvent | undefined {
  const { profileKey } = event;
  const known = profileKey && there.find((each) => each.profileKey === profileKey);
  return !known || (profileKey === `birthday:${to}` && known.owner !== to) ? event : undefined;
}

/** A moment with the words of both belongs to both. */
export const momentGoes = ({ owner, answers }: SavedMoment, { from }: Move): boolean =>
  owner === from && !answers[otherPerson(from)];

/**
 * A photo of a saved moment goes with the moment. Any other one goes if it was taken for the moments, and not sent to
 * the partner: see `captured`.
 */
export function memoryGoes({ id, owner, sourceMessageId, captured }: Memory, move: Move): boolean {
  const moment = move.momentWith(id);
  if (moment) return momentGoes(moment, move);
  return isOwn({ owner }, move) && (!sourceMessageId || captured === true);
}

// --- Rules for the fields of a state

/** For a field with a value for each of the two. `join` may answer what is there already: then nothing goes along. */
export const ofEach = <Value, Values extends Partial<Record<Person, Value>>>(
  join: (there: Values[Person], brought: NonNullable<Values[Person]>, move: Move) => Values[Person],
  { isPersonal }: Pick<Rule<Values>, 'isPersonal'> = {},
): Rule<Values> => ({
  isPersonal,
  move(left, there, move, fresh) {
    const { from, to } = move;
    const brought = left[from];
    if (brought === undefined || brought === null) return [left, there];
    const joined = join(there[to], brought, move);
    if (joined === there[to]) return [left, there];
    return [
      { ...left, [from]: fresh[from] },
      { ...there, [to]: joined },
    ];
  },
});

/** Of two values the later one. */
export const newer =
  <Time extends string>(time: Time) =>
  <Each extends Record<Time, number> | null | undefined>(there: Each, brought: Each): Each =>
    there && brought && there[time] >= brought[time] ? there : brought;

/** For a list of records, each of which has one owner. */
export function records<Each extends Entry>(
  field: Field,
  {
    goes = entryGoes,
    arriving = (record) => record,
    place = 'by age',
  }: {
    goes?: (record: Each, move: Move) => boolean;
    /**
     * Fits a record into the new pair. Answers nothing for one that the pair has already.
     *
     * @param known the record as it was in the pair that is left
     */
    arriving?: (record: Each, there: Each[], move: Move, known: Each) => Each | undefined;
    place?: 'by age' | 'first';
  } = {},
): Rule<Each[]> {
  return {
    move(left, there, move) {
      const going = left.filter((record) => goes(record, move));
      if (going.length === 0) return [left, there];
      // Earlier versions have left a copy of each private entry in a common past. The one that comes is newer.
      const secrets = new Set(going.filter(isPrivate).map(({ id }) => inNewSlots({ id }, move).id));
      const isCopy = (each: Each) => isPrivate(each) && each.owner === move.to && secrets.has(each.id);
      const kept = there.filter((each) => !isCopy(each));
      const taken = new Set(kept.map(({ id }) => id));
      const ids = new Map<string, string>();
      const come = going.flatMap((record) => {
        const arrived = arriving(inNewSlots(record, move), kept, move, record);
        if (!arrived) return [];
        let { id } = arrived;
        while (taken.has(id)) id += `~${move.to}`;
        taken.add(id);
        ids.set(record.id, id);
        return { ...arrived, id, ...(!('createdBy' in arrived) && { owner: move.to }) };
      });
      if (come.length === 0) return [left, there];
      move.ids.set(field, ids);
      const gone = new Set(going.filter(({ id }) => ids.has(id)));
      const stays = left.filter((record) => !gone.has(record));
      return [stays, place === 'first' ? [...come, ...kept] : byAge(kept, come)];
    },
  };
}

/** Two lists as one, the newest records first. */
function byAge<Each extends Entry>(there: Each[], come: Each[]): Each[] {
  const age = ({ createdAt = 0 }: Each) => createdAt;
  let next = 0;
  const all = there.flatMap((record) => {
    const from = next;
    while (next < come.length && age(come[next] as Each) > age(record)) next += 1;
    return [...come.slice(from, next), record];
  });
  return [...all, ...come.slice(next)];
}

/**
 * Fits a saved moment into the new pair. Its id is made from what it is about, such as a wish or a question. If the
 * pair has a moment about the same question already, both stay.
 */
export function arrivingMoment(
  moment: SavedMoment,
  there: SavedMoment[],
  { ids, left, to }: Move,
  known: SavedMoment,
): SavedMoment {
  const { gameId, adult } = withOccasion(left, known);
  const wish = known.source.kind === 'wish' && ids.get('wishes')?.get(known.source.id);
  const subject = wish ? { ...moment.source, id: wish } : moment.source;
  const momentId = savedMomentId(subject);
  const source = there.some(({ id }) => id === momentId) ? apartSource(momentId, to) : subject;
  return {
    ...moment,
    ...(gameId && { gameId }),
    ...(adult && { adult }),
    id: savedMomentId(source),
    source,
    mediaIds: known.mediaIds.map((media) => ids.get('memories')?.get(media) ?? media),
  };
}
