import { createDeviceValues } from '@/host/device/deviceValues';
import { activityIntroSession, dailyIntroDue } from '@/host/device/intros';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import { pulledToRevealMascot, returnedToMascotEdge } from './mascotGestures';

test('the mascot returns with the beginning of a list, or when it is pulled down', () => {
  const offsets = [
    [20, 8, true],
    [8, 0, false],
    [3, -19, true],
    [200, 40, false],
  ] as const;
  for (const [previous, next, returns] of offsets) expect(returnedToMascotEdge(previous, next)).toBe(returns);
  const pulls = [
    [10, 24, true],
    [-30, 30, false],
    [0, 23, false],
  ] as const;
  for (const [dx, dy, reveals] of pulls) expect(pulledToRevealMascot(dx, dy)).toBe(reveals);
});

test('an intro comes once: a day for the daily one, a run for the others', () => {
  const today = '2025-03-08';
  expect([undefined, null, '2025-03-07', today].map((stored) => dailyIntroDue(stored, today))).toEqual([
    false,
    true,
    true,
    false,
  ]);
  const person = () => createDeviceValues(memoryStorage(), 'user', 'pair', 'me');
  const values = person();
  activityIntroSession(values).mark('spark');
  expect(activityIntroSession(values).has('spark')).toBe(true);
  expect(activityIntroSession(person()).has('spark')).toBe(false);
  expect(activityIntroSession().has('spark')).toBe(false);
});
