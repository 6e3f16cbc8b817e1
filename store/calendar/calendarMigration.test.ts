/*
 * Puts calendars from before and from schema version 10 through `migratePairCalendar`. The older
 * one must gain the seeded occasions and a reminder preference for each entry that a partner has
 * none for, while the present one must come back without additions. An empty store counts as older
 * too.
 */
import type { SharedEvent } from '@/domain/records/calendar';
import type { PairState } from '@/domain/records/pairState';
import { initialState } from '@/store/initialState';
import { migratePairCalendar } from './calendarMigration';

const state = (sharedEvents: SharedEvent[]): PairState => ({
  ...initialState,
  togetherSince: '2020-05-01',
  calendarStartedAt: 100,
  reminders: { anniversary: true, 'event-1': false },
  sharedEvents,
});

const anniversary: SharedEvent = {
  id: 'a1',
  title: 'Наша годовщина',
  date: '',
  isoDate: '2020-05-01',
  recurrence: 'yearly',
  reminder: false,
  reminderFrom: 50,
};

test('an older calendar gets the occasions that it lacks, and reminders for both partners', () => {
  const birthday: SharedEvent = {
    id: 'pair-date:birthday:me',
    title: 'Мой день рождения',
    date: '',
    isoDate: '1995-01-02',
    profileKey: 'birthday:me',
  };
  // The preference for `a1` is valid and must survive as it is, whereas `null` is no preference
  // and must be dropped.
  const partners = { a1: { enabled: true, time: '08:00', from: 7 }, broken: null };
  const { sharedEvents, calendarPreferences, calendarRemindersEnabled } = migratePairCalendar(
    state([anniversary, birthday]),
    { schemaVersion: 9, calendarPreferences: { partner: partners } },
  );

  expect(sharedEvents.map(({ id, profileKey }) => [id, profileKey])).toEqual([
    ['a1', 'anniversary'],
    ['pair-date:birthday:me', 'birthday:me'],
    ['event-1', undefined],
    // This example is a birthday of "me" as well. The pair has that already, so this one stays without a `profileKey`.
    ['event-2', undefined],
    ['event-3', undefined],
    ['event-4', undefined],
  ]);
  expect(sharedEvents[2]).toMatchObject({ monthDay: '11-02', kind: 'occasion', reminder: false });
  // Nothing is stored for "me", so the preferences come from the entries. `a1` brings `reminder:
  // false` and 50 of its own, although `reminders.anniversary` is true. The seeded entries have no
  // `reminderFrom` and so count from `calendarStartedAt`, which is 100.
  expect(calendarPreferences.me).toMatchObject({
    a1: { enabled: false, from: 50 },
    'event-1': { enabled: false, from: 100 },
    'event-3': { enabled: true, from: 100 },
  });
  expect(calendarPreferences.partner.a1).toEqual(partners.a1);
  expect(calendarPreferences.partner).not.toHaveProperty('broken');
  expect(calendarRemindersEnabled).toEqual({ me: true, partner: true });
});

test('a calendar of today stays as it is', () => {
  const today = state([anniversary]);
  const stored = { schemaVersion: 10, calendarRemindersEnabled: { me: false } };
  expect(migratePairCalendar(today, stored)).toEqual({
    sharedEvents: [anniversary],
    calendarPreferences: { me: {}, partner: {} },
    calendarRemindersEnabled: { me: false, partner: true },
  });
  // With nothing stored the version becomes `NaN`, which is not at least 10, so the calendar is
  // filled like an older one.
  expect(migratePairCalendar(initialState, {}).calendarPreferences.me).not.toEqual({});
});
