import { isPerson } from '@/domain/base/shapes';
import { otherPerson } from './persons';

/** Fields of records and actions that hold "me" or "partner", or a list of these. */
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
 * A copy of a record or an action in which "me" and "partner" have changed places. It is for people who come into
 * another pair: they may have been "me" in the old one and be "partner" in the new one.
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

/** Some ids hold "me" or "partner" beside a colon: those of birthdays, reminders, and wishes made from an answer. */
export const idInOtherSlots = (id: string): string =>
  id.replace(/(?<=^|[:"])(me|partner)(?=:)|(?<=:)(me|partner)$/g, otherPerson);
