import type { Person } from '@/domain/base/common';
import { isPerson } from '@/domain/base/shapes';
import { otherPerson } from '@/domain/pair/persons';
import type { PairState } from '@/domain/records/pairState';
import type { StoreAction } from './actions';

/**
 * The names of all fields in `Value`, however deep, that may hold "me" or "partner", or a list of these. `Field` is the
 * field in which `Value` itself stands.
 */
type NamingFields<Value, Field = never> = Value extends Person
  ? Field
  : Value extends StoreAction[] // LOCAL_GAME_ACTIONS holds actions, and the compiler would go round in a circle.
    ? never
    : Value extends readonly (infer Each)[]
      ? NamingFields<Each, Field>
      : Value extends object
        ? {
            [Name in keyof Value]-?: NamingFields<Value[Name], Person extends keyof Value ? Field : Name>;
          }[keyof Value]
        : never;

/**
 * Whether `inOtherSlots` makes "me" of "partner" and the other way round in a field of this name. A new field that may
 * hold one of them doesn't compile until it stands here. Keys, as in `Record<Person, …>`, always change places.
 */
const naming: Record<string, 'changes' | 'stays'> = {
  from: 'changes',
  by: 'changes',
  person: 'changes',
  owner: 'changes',
  author: 'changes',
  actor: 'changes',
  target: 'changes',
  organizer: 'changes',
  notificationFor: 'changes',
  invitedBy: 'changes',
  createdBy: 'changes',
  startedBy: 'changes',
  endedBy: 'changes',
  completedBy: 'changes',
  confirmedBy: 'changes',
  preparationBy: 'changes',
  rematchBy: 'changes',
  participants: 'changes',
  submitted: 'changes',
  nextReady: 'changes',
  turn: 'changes',
  first: 'changes',
  winner: 'changes',
  skippedSteps: 'changes',
  // Which of the two uses the phone. The server sets this for each phone, and doesn't store it.
  activePerson: 'stays',
} satisfies Record<NamingFields<PairState | StoreAction>, 'changes' | 'stays'>;

/** Fields with the answers to questions. «Кто из нас…» is answered with "me" or "partner". */
const answering = new Set(['answer', 'answers']);

/** Fields with an id or a key. It may contain "me" or "partner", as "birthday:me" does: `idInOtherSlots` swaps them. */
const linking = new Set([
  ...['id', 'key', 'profileKey', 'targetId', 'sourceId', 'sourceMessageId', 'scheduledEventId'],
]);

/**
 * A copy of a record or an action in which "me" and "partner" have changed places. It is for people who come into
 * another pair: they may have been "me" in the old one and be "partner" in the new one.
 */
export const inOtherSlots = <Value>(value: Value): Value => mirrored(value, '', false) as Value;

function mirrored(value: unknown, field: string, isNamed: boolean): unknown {
  const names = isNamed || naming[field] === 'changes' || answering.has(field);
  if (Array.isArray(value)) return value.map((each) => mirrored(each, '', names));
  if (typeof value === 'object' && value !== null) {
    return Object.fromEntries(
      Object.entries(value).map(([name, each]) => [
        isPerson(name) ? otherPerson(name) : name,
        mirrored(each, name, names),
      ]),
    );
  }
  if (typeof value !== 'string') return value;
  if (names && isPerson(value)) return otherPerson(value);
  return linking.has(field) ? idInOtherSlots(value) : value;
}

/** Swaps "me" and "partner" in an id. Some ids hold one of them beside a colon, such as "birthday:me". */
export const idInOtherSlots = (id: string): string =>
  id.replace(/(?<=^|[:"])(me|partner)(?=:)|(?<=:)(me|partner)$/g, otherPerson);
