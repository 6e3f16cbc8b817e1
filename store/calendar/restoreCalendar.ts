/*
 * Checks values of unknown shape field by field and turns them into calendar entries and reminder
 * preferences. Stored lists pass entry by entry through restoreEvent, which the calendar reducer
 * also applies to an entry being saved, so both meet the same field checks.
 */
import {
  fields,
  fieldsOf,
  isFiniteNumber,
  isFlag,
  isPerson,
  isRecord,
  isText,
  oneOf,
  optional,
} from '@/domain/base/shapes';
import { validReminderLead, validTime } from '@/domain/calendar/calendarRules';
import type { PlannedActivity, ReminderPreference, SharedEvent } from '@/domain/records/calendar';
import { restoreRecords, soundFields } from '@/store/restoreRecords';

export function restoreEvents(stored: unknown): SharedEvent[] {
  return restoreRecords(stored, restoreEvent);
}

/** A calendar entry as any version has stored it, with the missing fields added. Undefined if it has no id or title. */
export function restoreEvent(value: unknown): SharedEvent | undefined {
  // Dates, time and recurrence need only be text here. Whether they are valid is decided when the
  // entry is saved, by isComplete in the reducer.
  const { id, title, ...more } = soundFields<SharedEvent>(value, {
    id: isText,
    title: isText,
    date: isText,
    isoDate: isText,
    monthDay: isText,
    time: isText,
    recurrence: isText,
    kind: oneOf('plan', 'occasion'),
    visibility: oneOf('shared', 'private'),
    owner: isPerson,
    profileKey: oneOf('anniversary', 'birthday:me', 'birthday:partner'),
    toPartner: oneOf(true),
    activity: fields<PlannedActivity>({
      kind: oneOf('game', 'date', 'checkin'),
      id: isText,
      title: optional(isText),
      checkinSessionId: optional(isText),
    }),
    note: isText,
    reminder: isFlag,
    reminderFrom: isFiniteNumber,
    createdAt: isFiniteNumber,
    updatedAt: isFiniteNumber,
  });
  // An empty title passes, unlike an empty id; only saving refuses it.
  if (!id || title === undefined) return undefined;
  return { date: '', isoDate: '', ...more, id, title };
}

/** One partner's reminders, by the id of the calendar entry. */
export function restorePreferences(stored: unknown): Record<string, ReminderPreference> {
  // A value that isn't a record is dropped together with its id, instead of becoming a
  // switched-off preference.
  const preferences = Object.entries(fieldsOf(stored)).filter(([, value]) => isRecord(value));
  return Object.fromEntries(
    preferences.map(([id, value]) => {
      const preference = soundFields<ReminderPreference>(value, {
        enabled: isFlag,
        time: validTime,
        leadMinutes: validReminderLead,
        from: isFiniteNumber,
      });
      // The defaults come first so that stored fields override them: { enabled: true } becomes {
      // enabled: true, from: 0 }.
      return [id, { enabled: false, from: 0, ...preference }];
    }),
  );
}
