/*
 * Checks the daily intro's rule against an unread, an empty, an older and a current stored day,
 * and then that a mark stays with one set of device values.
 */
import { memoryStorage } from '@/platform/testing/memoryStorage';
import { createDeviceValues } from './deviceValues';
import { activityIntroSession, dailyIntroDue } from './intros';

test('an intro comes once: a day for the daily one, a run for the others', () => {
  const today = '2025-03-08';
  expect([undefined, null, '2025-03-07', today].map((stored) => dailyIntroDue(stored, today))).toEqual([
    false,
    true,
    true,
    false,
  ]);
  // The names are equal in both calls, but each makes a new object, as a new start of the
  // application would.
  const person = () => createDeviceValues(memoryStorage(), 'user', 'pair', 'me');
  const values = person();
  activityIntroSession(values).mark('spark');
  expect(activityIntroSession(values).has('spark')).toBe(true);
  expect(activityIntroSession(person()).has('spark')).toBe(false);
  expect(activityIntroSession().has('spark')).toBe(false);
});
