import { timeOnDay, withTimeZone } from '@/domain/base/localTime';
import { firstSurprisePlan, surpriseAction, surprisePlanFault } from './surprisePlan';

const now = timeOnDay('2025-02-14', '12:00') + 30_000;
const at = (text: string) => ({ day: `2025-02-${text.slice(0, 2)}`, time: text.slice(3) });

test('the form begins with tomorrow at this time, told at once', () => {
  expect(firstSurprisePlan(now)).toEqual({
    meeting: at('15 12:00'),
    preparation: '',
    sending: at('14 12:00'),
  });
  withTimeZone('Europe/Berlin', () => {
    // That day has 25 hours.
    const plan = firstSurprisePlan(timeOnDay('2025-10-26', '00:30'));
    expect(plan.meeting).toEqual({ day: '2025-10-27', time: '00:30' });
  });
});

test.each([
  ['15 19:00', '14 09:00', 'at once'],
  ['15 19:00', '14 12:01', 'later'],
  ['15 19:00', '15 19:00', 'later'],
  ['15 19:00', '15 19:01', 'Приглашение придёт позже встречи.'],
  ['15 19:00', '13 09:00', 'Время отправки уже прошло.'],
  ['14 12:00', '14 09:00', 'Время встречи уже прошло.'],
  ['30 19:00', '14 09:00', 'Время встречи уже прошло.'],
])('a meeting on %s that is told of on %s: %s', (meeting, sending, when) => {
  const plan = { meeting: at(meeting), sending: at(sending), preparation: '' };
  const { remindAt } = surpriseAction(plan, { id: 'd1', materialId: 'date' }, now);
  expect(surprisePlanFault(plan, now) ?? (remindAt ? 'later' : 'at once')).toBe(when);
});
