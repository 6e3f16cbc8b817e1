/*
 * Pins the calendar's rules at fixed moments: what counts as valid input, how days are worded, on
 * which days an entry falls, when its reminders come, and what a linked activity opens. `at`
 * writes a moment as Moscow time, and `moscow` runs the code in that zone, so these results don't
 * depend on the zone of the machine.
 */
import { localClock, withTimeZone } from '@/domain/base/localTime';
import type { Recurrence } from '@/domain/records/calendar';
import {
  activityTarget,
  calendarDateInput,
  calendarDateLabel,
  calendarOccurrenceForDelivery,
  comingDay,
  eventScheduleLabel,
  latestDue,
  nextOccurrences,
  occurrenceAt,
  occursOn,
  parseCalendarDate,
  reminderLeadLabel,
  validDate,
  validEventDate,
  validMonthDay,
  validReminderLead,
  validTime,
} from './calendarRules';

const HOUR = 3_600_000;
const DAY = 24 * HOUR;
const moscow = <T>(work: () => T) => withTimeZone('Europe/Moscow', work);
/**
 * Moscow stays at UTC+3 all year, so one fixed offset serves winter and summer dates alike.
 */
const at = (text: string) => Date.parse(`${text}:00+03:00`);

test('what counts as a date, a time and a lead', () => {
  const kept = (valid: (value: unknown) => boolean, values: unknown[]) => values.filter(valid);
  expect(kept(validDate, ['2024-02-29', '2023-02-29', '2024-2-09', '', ['2024-02-29'], undefined])).toEqual([
    '2024-02-29',
  ]);
  // The check puts the leap year 2000 before the text, which lets `02-29` through.
  expect(kept(validMonthDay, ['02-29', '02-30', '2-29'])).toEqual(['02-29']);
  // `RegExp.test` would turn `['10:00']` into a fitting text, so it is the `typeof` check that
  // keeps the array out.
  expect(kept(validTime, ['23:59', '24:00', '9:30', ['10:00']])).toEqual(['23:59']);
  expect(kept(validReminderLead, [0, 10_080, 10_081, -1, 1.5, '60'])).toEqual([0, 10_080]);
  expect(validEventDate({ isoDate: '', monthDay: '02-29', recurrence: 'yearly' })).toBe(true);
  // A `monthDay` needs a yearly recurrence, and a valid `isoDate` beside it doesn't make up for
  // that.
  expect(validEventDate({ isoDate: '2024-02-29', monthDay: '02-29' })).toBe(false);
});

test.each([
  [' 2024-03-05 ', { isoDate: '2024-03-05' }, '2024-03-05'],
  ['5/3', { isoDate: '', monthDay: '03-05' }, '05.03'],
  ['29.2', { isoDate: '', monthDay: '02-29' }, '29.02'],
  ['31.4', null, ''],
  ['', null, ''],
])('a typed date: %j', (typed, date, shown) => {
  expect(parseCalendarDate(typed)).toEqual(date);
  if (date) expect(calendarDateInput(date)).toBe(shown);
});

test('labels', () => {
  moscow(() => {
    // In UTC this moment still belongs to 2025, so the labels get their years right only if `now`
    // is read in local time.
    const newYear = at('2026-01-01T00:30');
    expect(calendarDateLabel('2026-03-05', newYear, true)).toBe('чт, 5 марта');
    expect(calendarDateLabel('2025-12-31', newYear)).toBe('31 декабря 2025');
    expect(calendarDateLabel('2026-02-30', newYear)).toBe('');
    // The free text in `date` is used only when there is no valid day, so it is absent here and
    // makes up the whole of the last label.
    const dinner = { isoDate: '2026-05-04', date: 'скоро', time: '19:00', recurrence: 'weekly' } as const;
    expect(eventScheduleLabel(dinner)).toBe('Каждую неделю · 4 мая · 19:00');
    expect(eventScheduleLabel({ isoDate: '', monthDay: '02-29', date: '' })).toBe('29 февраля');
    expect(eventScheduleLabel({ isoDate: '', date: 'скоро', recurrence: 'none' })).toBe('скоро');
  });
  // 90 is not among the offered leads, so it falls back to plain minutes.
  expect([0, 90, 1440].map(reminderLeadLabel)).toEqual(['В момент события', '90 мин', '24 часа']);
});

// A timed plan is over three hours after its start. At noon, one from 09:01 is still on until
// 12:01, while one from 09:00 is just over, so the next Thursday is named. The monthly plan of
// 08:00 ended at 11:00 and moves on to 31 January.
test.each([
  ['weekly', '2026-12-17', '19:00', '2026-12-31'],
  ['weekly, while it is on', '2026-12-17', '09:01', '2026-12-31'],
  ['weekly, when it is over', '2026-12-17', '09:00', '2027-01-07'],
  ['weekly, from a coming day on', '2027-01-14', '19:00', '2027-01-14'],
  ['daily', '2026-12-17', undefined, '2026-12-31'],
  ['monthly', '2026-10-31', '08:00', '2027-01-31'],
  ['yearly', '2025-12-30', '19:00', '2027-12-30'],
  ['none', '2026-12-17', '19:00', '2026-12-17'],
])('by which day a plan is named at noon: %s from %s at %s', (repetition, isoDate, time, day) => {
  // Cuts off the remark after the comma, which leaves `weekly` of `weekly, while it is on`.
  const recurrence = repetition.replace(/,.*/, '') as Recurrence;
  moscow(() => {
    const now = at('2026-12-31T12:00');
    expect(comingDay({ isoDate, time, recurrence }, now)).toBe(day);
    expect(comingDay({ isoDate, time, recurrence, kind: 'occasion' }, now)).toBe(isoDate);
  });
});

describe('on which days an entry falls', () => {
  // From the 31st, a monthly entry moves to the last day of a shorter month. 30 April fits, but 30
  // May doesn't, because a 31st follows it.
  test.each([
    ['daily', '2026-05-04', ['2026-05-05', '2027-01-01'], ['2026-05-03']],
    ['weekly', '2026-05-04', ['2026-05-04', '2027-01-04'], ['2026-04-27', '2026-05-05']],
    ['monthly', '2026-01-31', ['2026-04-30', '2026-02-28', '2028-02-29'], ['2026-04-29', '2026-05-30']],
    ['yearly', '2024-02-29', ['2025-02-28', '2028-02-29'], ['2028-02-28', '2025-03-01']],
    ['none', '2026-05-04', ['2026-05-04'], ['2026-05-11', 'never']],
  ] as const)('%s from %s', (recurrence, isoDate, days, others) => {
    const falls = (day: string) => occursOn({ isoDate, recurrence }, day);
    // Comparing with `days` alone covers both lists: a day that is missed and one that wrongly
    // fits both change the result.
    expect([...days, ...others].filter(falls)).toEqual(days);
  });

  test('a day without a year has no beginning', () => {
    // With a `monthDay`, the comparison with `isoDate` is skipped, so even a day before 2000 fits.
    expect(occursOn({ isoDate: '', monthDay: '05-04', recurrence: 'yearly' }, '1999-05-04')).toBe(true);
  });
});

describe('reminders', () => {
  const plan = { isoDate: '2026-05-20', time: '19:00' };

  test('a lead counts back from the time of the entry, else the person’s own time holds', () => {
    moscow(() => {
      const early = { ...plan, reminderTime: '08:00', reminderLeadMinutes: 60 };
      // The valid lead sets `reminderTime` aside: the hour is taken from 19:00, not from 08:00.
      expect(occurrenceAt(early, '2026-05-20')).toBe(at('2026-05-20T18:00'));
      expect(calendarOccurrenceForDelivery(early, at('2026-05-20T18:00'))).toBe(at('2026-05-20T19:00'));
      const own = { ...plan, reminderTime: '08:00' };
      expect(occurrenceAt(own, '2026-05-20')).toBe(at('2026-05-20T08:00'));
      expect(calendarOccurrenceForDelivery(own, at('2026-05-20T08:00'))).toBe(at('2026-05-20T19:00'));
      expect(occurrenceAt({ isoDate: '2026-05-20' }, '2026-05-20')).toBe(at('2026-05-20T10:00'));
      // An entry without a time reminds nobody before eight in the morning.
      const dayOnly = { isoDate: '2026-05-20', reminderLeadMinutes: 360 };
      expect(occurrenceAt(dayOnly, '2026-05-20')).toBe(at('2026-05-20T08:00'));
      expect(latestDue(dayOnly, at('2026-05-20T08:00'), 0)).toBe(at('2026-05-20T08:00'));
      // Adding the lead to the raised 08:00 gives 14:00. Only the day of that is kept, and the
      // default 10:00 is the time.
      expect(calendarOccurrenceForDelivery(dayOnly, at('2026-05-20T08:00'))).toBe(at('2026-05-20T10:00'));
      // Twelve hours before 10:00 is 22:00 on the day before. The limit is that day's 08:00, so it
      // changes nothing.
      expect(occurrenceAt({ ...dayOnly, reminderLeadMinutes: 720 }, '2026-05-20')).toBe(
        at('2026-05-19T22:00'),
      );
      expect(occurrenceAt(plan, '2026-05-21')).toBeNull();
      // The default time replaces only an absent time, not an unreadable one.
      expect(occurrenceAt({ ...plan, time: 'вечером' }, '2026-05-20')).toBeNull();
    });
  });

  test('the next ones', () => {
    moscow(() => {
      const now = at('2026-05-20T12:00');
      expect(nextOccurrences({ isoDate: '2026-05-19' }, now)).toEqual([]);
      const week = { isoDate: '2026-05-27', time: '12:01', reminderLeadMinutes: 10_080 };
      // Seven days before 12:01 on the 27th is a minute from `now`. With 12:00 the reminder falls
      // exactly on `now` and no longer lies ahead.
      expect(nextOccurrences(week, now)).toEqual([now + 60_000]);
      expect(nextOccurrences({ ...week, time: '12:00' }, now)).toEqual([]);
      const daily = { isoDate: '2020-01-01', recurrence: 'daily' } as const;
      expect(nextOccurrences(daily, now, 2)).toEqual([at('2026-05-21T10:00'), at('2026-05-22T10:00')]);
      const yearly = { isoDate: '', monthDay: '05-20', recurrence: 'yearly', time: '13:00' } as const;
      // The search spans 370 days from today, enough to meet 20 May twice.
      expect(nextOccurrences(yearly, now)).toEqual([at('2026-05-20T13:00'), at('2027-05-20T13:00')]);
      expect(nextOccurrences({ ...yearly, recurrence: 'none' }, now)).toEqual([]);
    });
  });

  test('the latest that is due', () => {
    moscow(() => {
      // The lead of 2880 minutes is two days, counted back from 19:00 on the 20th.
      const due = at('2026-05-18T19:00');
      const ahead = { ...plan, reminderLeadMinutes: 2880 };
      expect(latestDue(ahead, due - 1, 0)).toBeNull();
      expect(latestDue(ahead, due, 0)).toBe(due);
      // `since` is exclusive, so a reminder due at that very moment isn't returned again.
      expect(latestDue(ahead, due + DAY, due)).toBeNull();
      expect(latestDue(ahead, due + 7 * DAY, 0)).toBe(due);
      // A reminder exactly a week old still counts, but one millisecond more drops it.
      expect(latestDue(ahead, due + 7 * DAY + 1, 0)).toBeNull();
      expect(latestDue({ ...ahead, reminder: false }, due, 0)).toBeNull();
      expect(latestDue({ ...plan, recurrence: 'daily' }, at('2026-05-25T18:00'), 0)).toBe(
        at('2026-05-24T19:00'),
      );
    });
  });

  test('stay at their hour when the clocks change', () => {
    withTimeZone('Europe/Berlin', () => {
      const daily = { isoDate: '2026-03-27', recurrence: 'daily', time: '08:00' } as const;
      const times = nextOccurrences(daily, Date.parse('2026-03-27T12:00:00Z'), 3);
      expect(times.map((time) => localClock(time))).toEqual(['08:00', '08:00', '08:00']);
      // Berlin's clocks go forward on 29 March 2026, so only 23 hours lie between 08:00 on the
      // 28th and on the 29th. The first entry has no predecessor and stays 0.
      expect(times.map((time, index) => index && time - Number(times[index - 1]))).toEqual([
        0,
        23 * HOUR,
        DAY,
      ]);
    });
  });
});

test('what a linked activity opens', () => {
  expect(activityTarget()).toEqual({});
  expect(activityTarget({ kind: 'game', id: 'g' })).toEqual({
    eventKind: 'activity',
    gameId: 'g',
    targetId: 'g',
  });
  expect(activityTarget({ kind: 'date', id: 'd' })).toEqual({ dateId: 'd' });
  // A check-in has the fixed target `checkin`; its own id `c` isn't passed on, only the session's.
  expect(activityTarget({ kind: 'checkin', id: 'c', checkinSessionId: 's' })).toEqual({
    eventKind: 'activity',
    targetId: 'checkin',
    checkinSessionId: 's',
  });
});
