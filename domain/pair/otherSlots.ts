import { otherPerson, persons } from './persons';

/** Fields of records and actions that name one of the two, or some of them. */
const naming = new Set([
  ...[
    'from',
    'by',
    'person',
    'owner',
    'author',
    'actor',
    'notificationFor',
    'target',
    'organizer',
    'invitedBy',
  ],
  ...['createdBy', 'startedBy', 'endedBy', 'completedBy', 'confirmedBy', 'preparationBy', 'rematchBy'],
  ...['participants', 'submitted', 'nextReady', 'turn', 'first', 'winner', 'skippedSteps'],
]);

const isSlot = (value: unknown): value is string => persons.some((person) => person === value);

/**
 * A record or an action as it reads where each of the two has the other slot. Whoever changes pairs may have been "me" there and
 * be "partner" here.
 */
export function inOtherSlots<Value>(value: Value, field = ''): Value {
  return mirrored(value, field, false) as Value;
}

function mirrored(value: unknown, field: string, isNamed: boolean): unknown {
  const names = isNamed || naming.has(field);
  if (Array.isArray(value)) return value.map((each) => mirrored(each, '', names));
  if (typeof value === 'object' && value !== null) {
    return Object.fromEntries(
      Object.entries(value).map(([name, each]) => [
        isSlot(name) ? otherPerson(name) : name,
        mirrored(each, name, names),
      ]),
    );
  }
  if (typeof value !== 'string') return value;
  if (names && isSlot(value)) return otherPerson(value);
  return field === 'id' || field === 'profileKey' ? idInOtherSlots(value) : value;
}

/**
 * The ids of birthdays, and of wishes that were an answer, end with the slot of whose they are. A moment that has lost what it was
 * about has it in the middle.
 */
export const idInOtherSlots = (id: string): string =>
  id.replace(/(?<=:)(me|partner)$|(?<=^|")(me|partner)(?=:saved-moment:)/, otherPerson);
