/*
 * Checks the helpers that read a shared calendar for one person: what reminders an entry gets,
 * which entries a day lists and in what order, which ones may not be private, and which id a new
 * plan receives. The entries come from `plan`, which has neither a time nor a kind unless a test
 * gives one, so defaults such as the reminder at 10:00 show up. The restoring of a check-in
 * schedule is tested here as well.
 */
import type { ReminderPreference, SharedEvent } from '@/domain/records/calendar';
import type { PairState } from '@/domain/records/pairState';
import { initialState } from '@/store/initialState';
import {
  calendarDayEvents,
  hidesPairDate,
  newPlanId,
  personalCalendarEvent,
  plannedActivity,
} from './calendarRecords';
import { restoreCheckinSchedule } from './checkinSchedule';

const plan = (fields: Partial<SharedEvent> = {}): SharedEvent => ({
  id: 'plan',
  title: 'Кино',
  date: '',
  isoDate: '2026-03-10',
  ...fields,
});

describe('reminders of one partner', () => {
  // Stores the preference under the id of the event for "me" alone, and picks the four reminder
  // fields, since the rest of the entry is passed through unchanged.
  const view = (event: SharedEvent, preference?: ReminderPreference, on = true) => {
    const state: PairState = {
      ...initialState,
      calendarPreferences: { me: preference ? { [event.id]: preference } : {}, partner: {} },
      calendarRemindersEnabled: { me: on, partner: true },
    };
    const { reminder, reminderTime, reminderLeadMinutes, reminderFrom } = personalCalendarEvent(state, event);
    return { reminder, reminderTime, reminderLeadMinutes, reminderFrom };
  };

  // The later of the two starting points wins: 9 from the entry beats 5 from the preference, and 5
  // beats a missing one, which counts as 0. A week has 10,080 minutes, so 10,081 is the first lead
  // that is refused. The id `constructor` is also the name of a property that plain objects
  // inherit. Without the `Object.hasOwn` check the lookup would find that function, and
  // `reminderFrom` would become `NaN` instead of 0.
  test.each<[string, SharedEvent, ReminderPreference | undefined, boolean, object]>([
    ['none by default', plan({ time: '19:00' }), undefined, true, { reminder: false, reminderTime: '19:00' }],
    [
      'at their own time',
      plan({ time: '19:00', reminderFrom: 9 }),
      { enabled: true, time: '08:00', from: 5 },
      true,
      { reminder: true, reminderTime: '08:00', reminderFrom: 9 },
    ],
    [
      'right at the start',
      plan(),
      { enabled: true, leadMinutes: 0, from: 5 },
      true,
      { reminder: true, reminderTime: '10:00', reminderLeadMinutes: 0, reminderFrom: 5 },
    ],
    [
      'no more than a week ahead',
      plan(),
      { enabled: true, leadMinutes: 10_081, from: 5 },
      true,
      { reminderLeadMinutes: undefined },
    ],
    [
      'not ahead because the entry itself says so',
      { ...plan(), reminderLeadMinutes: 60 } as SharedEvent,
      { enabled: true, time: '08:00', from: 5 },
      true,
      { reminderTime: '08:00', reminderLeadMinutes: undefined },
    ],
    ['none once all are off', plan(), { enabled: true, from: 5 }, false, { reminder: false }],
    [
      'of the anniversary in any case',
      plan({ profileKey: 'anniversary' }),
      { enabled: false, from: 5 },
      false,
      { reminder: true },
    ],
    [
      'not of what is private to the other',
      plan({ visibility: 'private', owner: 'partner', profileKey: 'birthday:partner' }),
      { enabled: true, from: 5 },
      true,
      { reminder: false },
    ],
    ['of an entry with a strange id', plan({ id: 'constructor' }), undefined, true, { reminderFrom: 0 }],
  ])('%s', (_, event, preference, on, expected) => {
    expect(view(event, preference, on)).toMatchObject(expected);
  });
});

test('a day lists occasions first, then plans by their time', () => {
  // The sort keys are "099:99" for the occasion, "109:00" for both morning plans, "119:00" for the
  // evening and "199:99" for the untimed plan, so that one comes last. The tie at 09:00 is settled
  // by title in Russian order, where Д comes before Ё. By character code it would be the other way
  // round.
  const sharedEvents = [
    plan({ id: 'untimed' }),
    plan({ id: 'evening', time: '19:00' }),
    plan({ id: 'secret', visibility: 'private', owner: 'partner' }),
    plan({ id: 'morning, later in the alphabet', time: '09:00', title: 'Ёлка' }),
    plan({ id: 'morning', time: '09:00', title: 'Дача' }),
    plan({ id: 'occasion', kind: 'occasion' }),
    plan({ id: 'other day', isoDate: '2026-03-11' }),
  ];
  const day = calendarDayEvents({ activePerson: 'me', sharedEvents }, '2026-03-10');
  expect(day.map(({ id }) => id)).toEqual([
    'occasion',
    'morning',
    'morning, later in the alphabet',
    'evening',
    'untimed',
  ]);
});

test('only somebody’s own birthday may be hidden, also where the partner had noted another one', () => {
  // These entries have no `profileKey`, so the key has to come from the id. It is read up to a
  // `~`, which makes `birthday:me~me` count as `birthday:me`.
  const isHidden = (key: string) =>
    hidesPairDate(plan({ id: `pair-date:${key}`, visibility: 'private' }), 'me');
  const keys = ['birthday:me', 'birthday:me~me', 'birthday:partner', 'anniversary'];
  expect(keys.map(isHidden)).toEqual([false, false, true, true]);
});

test('a plan for a check-in leads nowhere any more', () => {
  expect(plannedActivity(plan({ activity: { kind: 'checkin', id: 'c1' } }))).toBeUndefined();
  expect(plannedActivity(plan({ activity: { kind: 'date', id: 'date-1' } }))?.id).toBe('date-1');
});

test('a stored check-in schedule is kept when it is one', () => {
  const schedule = { weekday: 1, monthDay: 15, from: 0 };
  expect(restoreCheckinSchedule({ ...schedule, timezone: 'Europe/Moscow', more: 1 })).toEqual({
    ...schedule,
    timezone: 'Europe/Moscow',
  });
  // An unknown time zone costs just that field, whereas a wrong day or start below discards the
  // whole schedule.
  expect(restoreCheckinSchedule({ ...schedule, timezone: 'Nowhere' })).toEqual(schedule);
  for (const broken of [{ weekday: 7 }, { monthDay: 2 }, { from: -1 }, { from: undefined }]) {
    expect(restoreCheckinSchedule({ ...schedule, ...broken })).toBeUndefined();
  }
  expect(restoreCheckinSchedule(null)).toBeUndefined();
});

test('a plan is another one at another hour or on another day, unless both are made at once', () => {
  const dinner = plan({ time: '20:00', activity: { kind: 'date', id: 'date-1' } });
  const idOf = (fields: Partial<SharedEvent>, ...sharedEvents: SharedEvent[]) =>
    newPlanId({ sharedEvents, calendarStartedAt: 1 }, { ...dinner, ...fields });
  const id = idOf({});
  const known = { ...dinner, id };
  // The hour is not part of what the id is made from, so two partners who plan the same date for
  // the same day at different hours, neither knowing of the other's plan, still get one id.
  expect(idOf({ time: '21:00' })).toBe(id);
  // A missing recurrence equals `none`, so this is the appointment that is already known, and its
  // id is used again.
  expect(idOf({ recurrence: 'none' }, known)).toBe(id);
  const others = [
    idOf({ time: '21:00' }, known),
    idOf({ isoDate: '2026-03-11' }),
    idOf({ activity: { kind: 'date', id: 'date-2' } }),
  ];
  // A private entry is passed over when the same appointment is looked for, so the plan must not
  // take over its id.
  expect(idOf({}, { ...known, visibility: 'private' })).not.toBe(id);
  expect(new Set([id, ...others]).size).toBe(4);
});
