/*
 * Checks which day a ruby reward belongs to, and what is read from the keys in `rewardCounts`: the
 * run of task days and the week around today. The states hold just the fields that the functions
 * read, and each time is passed in, so the current date plays no part.
 */
import { withTimeZone } from '@/domain/base/localTime';
import type { DailyTaskRecord } from '@/domain/records/tasks';
import { rubyDay, rubyDayAt, rubyDayNumber, rubyStreak, rubyWeek } from './rubies';

const wednesday = Date.parse('2026-05-20T09:00:00Z');
const active = { 'ruby:v1': 1, 'ruby:offset': 180 };

test('the ruby day follows the phone first, and the pair once it has rubies', () => {
  // 17:30 on 20 May in New York and 06:30 on 21 May in Tokyo. By the pair's offset of 180 minutes
  // it is 00:30 on 21 May, but that offset counts only once `ruby:v1` is set.
  const late = Date.parse('2026-05-20T21:30:00Z');
  const days = (rewardCounts: Record<string, number>) =>
    ['America/New_York', 'Asia/Tokyo'].map((zone) =>
      withTimeZone(zone, () => rubyDay({ rewardCounts }, late)),
    );
  expect(days({ 'ruby:offset': 180 })).toEqual(['2026-05-20', '2026-05-21']);
  expect(days(active)).toEqual(['2026-05-21', '2026-05-21']);
});

test('days have numbers', () => {
  expect([rubyDayNumber('1970-01-02'), rubyDayNumber('2024-03-01')]).toEqual([1, 19783]);
  expect(rubyDayAt(rubyDayNumber('2024-03-01') - 1)).toBe('2024-02-29');
});

test('a run of task days may lack today', () => {
  const rewardCounts = { ...active, 'ruby:quest:2026-05-19': 1, 'ruby:quest-part:2026-05-18': 1 };
  const done = { completedBy: ['me'] } as unknown as DailyTaskRecord;
  expect(rubyStreak({ rewardCounts, dailyTasks: {} }, wednesday)).toBe(2);
  expect(rubyStreak({ rewardCounts, dailyTasks: { '2026-05-20': done } }, wednesday)).toBe(3);
  // Only today may be missing. Here 19 May is missing too, so the run is 0 although 18 May counts.
  expect(rubyStreak({ rewardCounts: active, dailyTasks: { '2026-05-18': done } }, wednesday)).toBe(0);
});

test('the week around today', () => {
  const week = rubyWeek({ rewardCounts: { ...active, 'ruby:visit:2026-05-18': 1 } }, wednesday);
  expect(week.map(({ label }) => label).join(' ')).toBe('Вс Пн Вт Ср Чт Пт Сб');
  expect(week.map(({ day, past, today, visited }) => [day, past, today, visited]).slice(1, 5)).toEqual([
    ['2026-05-18', true, false, true],
    ['2026-05-19', true, false, false],
    ['2026-05-20', false, true, false],
    ['2026-05-21', false, false, false],
  ]);
});
