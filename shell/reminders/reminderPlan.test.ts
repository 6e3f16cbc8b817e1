import { timeOnDay } from '@/domain/base/localTime';
import type { PersonalCalendarEvent } from '@/domain/records/calendar';
import { buildReminderPlan } from './reminderPlan';

const now = timeOnDay('2027-03-01', '12:00');
const event = (fields: Partial<PersonalCalendarEvent>) =>
  ({
    id: 'e',
    title: 'Театр',
    isoDate: '2027-03-05',
    reminder: true,
    reminderTime: '10:00',
    reminderFrom: 0,
    ...fields,
  }) as PersonalCalendarEvent;

test.each([
  [{}, ['ritual', 'date', 'plan-e']],
  [{ pushRoutine: false }, ['date', 'plan-e']],
  [{ pushCalendar: false }, ['ritual']],
  [{ ritual: false, date: false }, ['plan-e']],
])('the switches %j leave %j', (switches, ids) => {
  const plan = buildReminderPlan({ ritual: true, date: true, ...switches }, [event({})], now);
  expect(plan.map(({ id }) => id)).toEqual(ids);
});

test('on a low day they leave out that day, and come back by themselves', () => {
  const friday = timeOnDay('2027-03-05', '12:00');
  const plan = buildReminderPlan({ ritual: true, date: true }, [], friday, 'me', true, true);
  const times = (id: string) => plan.flatMap((one) => (one.id.startsWith(id) ? one.trigger : []));
  expect(times('ritual')[0]).toEqual({ kind: 'date', timestamp: timeOnDay('2027-03-06', '20:00') });
  expect(times('date')[0]).toEqual({ kind: 'date', timestamp: timeOnDay('2027-03-12', '18:00') });
});

test('who has no partner is reminded of the plans, and of nothing that takes two', () => {
  const events = [event({}), event({ id: 'his', profileKey: 'birthday:partner' })];
  const plan = buildReminderPlan({ ritual: true, date: true }, events, now, 'me', false);
  expect(plan.map(({ id, body }) => [id, body])).toEqual([['plan-e', 'Запланировано: «Театр».']]);
});

test("nobody is reminded of the past, of the partner's secrets or of what they didn't ask for", () => {
  const events = [
    event({ isoDate: '2027-02-01' }),
    event({ visibility: 'private', owner: 'partner' }),
    event({ reminder: false }),
  ];
  expect(buildReminderPlan({ anniversary: true }, events, now, 'me')).toEqual([]);
});

test('the twenty earliest win, and one that comes a day ahead opens the day itself', () => {
  const daily = event({ id: 'daily', isoDate: '2027-03-01', recurrence: 'daily', reminderTime: '08:00' });
  const plan = buildReminderPlan({}, [daily, event({ reminderLeadMinutes: 1440 })], now);
  expect(new Set(plan.map(({ id }) => id)).size).toBe(20);
  expect(plan[3]).toMatchObject({
    id: 'plan-e',
    target: { targetId: 'e', calendarDay: '2027-03-05' },
    trigger: { timestamp: timeOnDay('2027-03-04', '10:00') },
  });
});

test.each([
  ['an hour ahead', { time: '19:00', reminderLeadMinutes: 60 }, 'По плану «Театр», сегодня в 19:00.'],
  ['a day ahead', { time: '19:00', reminderLeadMinutes: 1440 }, 'По плану «Театр», 5 марта в 19:00.'],
  ['two days ahead of a whole day', { reminderLeadMinutes: 2880 }, 'По плану «Театр», 5 марта.'],
  ['at its time', { time: '19:00', reminderTime: '19:00' }, 'По плану «Театр».'],
  ['in the morning', { time: '19:00', reminderTime: '09:00' }, 'По плану «Театр», сегодня в 19:00.'],
  ['a week ahead', { kind: 'occasion', reminderLeadMinutes: 10_080 }, 'Скоро: «Театр», 5 марта.'],
  ['on the day', { kind: 'occasion' }, 'Сегодня: «Театр».'],
] as const)('a reminder that comes %s says when it is', (_, fields, body) => {
  const [reminder] = buildReminderPlan({}, [event(fields)], timeOnDay('2027-02-01', '12:00'));
  expect(reminder?.body).toBe(body);
});

test('each reminder of a plan that repeats names its own day', () => {
  const weekly = event({ recurrence: 'weekly', time: '19:00', reminderLeadMinutes: 1440 });
  const [first, second] = buildReminderPlan({}, [weekly], now);
  expect([first?.body, second?.body]).toEqual([
    'По плану «Театр», 5 марта в 19:00.',
    'По плану «Театр», 12 марта в 19:00.',
  ]);
});
