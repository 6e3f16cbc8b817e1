import type { DayStamp, Person, Visibility } from '@/domain/base/common';

export type Recurrence = 'none' | 'daily' | 'weekly' | 'monthly' | 'yearly';

export type PlannedActivity = {
  kind: 'game' | 'date' | 'checkin';
  id: string;
  title?: string;
  checkinSessionId?: string;
};

/**
 * A plan or an occasion of the pair. Each partner's own reminders stand in `calendarPreferences`: `reminder` is false
 * here, except in a request to save an entry.
 */
export type SharedEvent = {
  id: string;
  title: string;
  /** The date as entered, for display when there is no `isoDate`. */
  date: string;
  /** The day, or the first one if the entry repeats. Empty when only `monthDay` is known. */
  isoDate: DayStamp;
  /** Of a yearly entry without a year: month and day, such as "11-02". */
  monthDay?: string;
  /** Such as "09:30". */
  time?: string;
  /** Absent: once. */
  recurrence?: Recurrence;
  /** Absent: a plan. */
  kind?: 'plan' | 'occasion';
  visibility?: Visibility;
  /** Who has made it; of a private entry, who made it private. Absent in older shared entries. */
  owner?: Person;
  /** Set on the entries for dates that come from the profiles. The calendar has each of them at most once. */
  profileKey?: 'anniversary' | 'birthday:me' | 'birthday:partner';
  /** A date from the profiles was noted for the partner whom its author had then. So it isn't for the next one. */
  toPartner?: true;
  activity?: PlannedActivity;
  note?: string;
  reminder?: boolean;
  /** The last change of the entry. Reminders that fell due before it are not delivered. */
  reminderFrom?: number;
  createdAt?: number;
  updatedAt?: number;
};

/** A calendar entry as one partner gets it: with that partner's reminders in place of the shared fields. */
export type PersonalCalendarEvent = SharedEvent & {
  reminder: boolean;
  reminderFrom: number;
  /** Such as "09:30". */
  reminderTime: string;
  /** Minutes before the entry's own time. When this is set, `reminderTime` doesn't count. */
  reminderLeadMinutes?: number;
};

/** When a partner is reminded of an entry: at a time of the day or some minutes ahead, never both. */
export type ReminderPreference = {
  enabled: boolean;
  time?: string;
  leadMinutes?: number;
  /** When the partner last changed this. Reminders that fell due before are not delivered. */
  from: number;
};

/** The schedule of a former feature. Nothing reads it, but stored ones are kept. */
export type CheckinSchedule = {
  weekday: number;
  monthDay: 1 | 15 | 'last';
  from: number;
  timezone?: string;
};
