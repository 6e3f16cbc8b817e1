import { isPerson } from '@/domain/base/shapes';
import { otherPerson } from './persons';

/** Fields of records and actions that name one of the two, or some of them. */
const naming = new Set([
  ...['from', 'by', 'person', 'owner', 'author', 'actor', 'target', 'organizer', 'notificationFor'],
  ...['invitedBy', 'createdBy', 'startedBy', 'endedBy', 'completedBy', 'confirmedBy', 'preparationBy'],
  ...['rematchBy', 'participants', 'submitted', 'nextReady', 'turn', 'first', 'winner', 'skippedSteps'],
]);

/** Fields that hold the id of a record, or the key by which it is found. */
const linking = new Set([
  ...['id', 'key', 'profileKey', 'targetId', 'sourceId', 'sourceMessageId', 'scheduledEventId'],
]);

/**
 * A record or an action as it reads where each of the two has the other slot. Whoever changes pairs may have been "me" there and
 * be "partner" here.
 */
export const inOtherSlots = <Value>(value: Value): Value => mirrored(value, '', false) as Value;

function mirrored(value: unknown, field: string, isNamed: boolean): unknown {
  const names = isNamed || naming.has(field);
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

/** Some ids name a slot between colons, such as those of birthdays, of reminders, and of wishes that were an answer. */
export const idInOtherSlots = (id: string): string =>
  id.replace(/(?<=^|[:"])(me|partner)(?=:)|(?<=:)(me|partner)$/g, otherPerson);
