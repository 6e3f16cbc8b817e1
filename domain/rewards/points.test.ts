/*
 * Checks how the shared balance of a pair fades, grows by payments and decides the mood of the
 * heart. A small state from `pair` goes through `settleHeart`, `balanceChange` or `dailyReward`,
 * and the result often feeds the next call, since `heart` carries the basis and both times onward.
 * Times are passed in explicitly, counted from `start` or given as a date, so the outcome doesn't
 * depend on when the tests run. Where a function has nothing to do, `toBe` demands the very same
 * object back.
 */
import { withTimeZone } from '@/domain/base/localTime';
import type { Heart, PointHistoryEntry } from '@/domain/records/rewards';
import { balanceChange, dailyReward, heartDescription, heartMood, heartValue, settleHeart } from './points';

const DAY = 86_400_000;
const start = Date.parse('2026-05-20T09:00:00Z');
const pair = (activityPoints: number, heart?: Partial<Heart>, rewardCounts: Record<string, number> = {}) => ({
  activePerson: 'me' as const,
  activityPoints,
  heart: { basis: activityPoints, at: start, seenAt: start, ...heart },
  pointHistory: [] as PointHistoryEntry[],
  rewardCounts,
});

test('without rubies the balance fades within five days', () => {
  const state = pair(100);
  const half = settleHeart(state, start + 2.5 * DAY);
  expect(half).toMatchObject({ activityPoints: 75, heart: { basis: 100, at: start } });
  // Fading is still counted from `at`, with the basis of 100: 1 - (2.5 / 5)² leaves 75, and 1 - (5
  // / 5)² leaves 0. If settling moved `at` or `basis`, the curve would start anew.
  const gone = settleHeart(half, start + 5 * DAY);
  expect([gone.activityPoints, heartMood(gone)]).toEqual([0, 'quiet']);
  expect(settleHeart(gone, start + DAY)).toBe(gone);
});

test('a payment builds on what is left, and never turns the clock of the heart back', () => {
  // Of 100 points 75 are left after 2.5 days, and the payment makes them 85.
  const paid = balanceChange(pair(100), 10, 'Игра', 'game', 'partner', start + 2.5 * DAY);
  expect(paid.activityPoints).toBe(85);
  // This change is dated before the last one. The heart keeps the later time and the balance stops
  // at 0, but the history entry keeps its own date and still goes in front.
  const late = balanceChange(paid, -200, 'Поправка', 'shared', undefined, start);
  expect(late.heart).toEqual({ basis: 0, at: paid.heart.at, seenAt: paid.heart.at });
  expect(late.pointHistory.map(({ person, createdAt }) => [person, createdAt])).toEqual([
    ['me', start],
    ['partner', start + 2.5 * DAY],
  ]);
});

test('fractions add up to whole points', () => {
  // Ten times 0.1 adds up to slightly less than 1 in floating point. The unrounded `basis`
  // collects the fractions, and the small allowance in `wholePoints` lets the sum count as 1.
  let state = pair(0);
  for (let count = 0; count < 10; count += 1)
    state = balanceChange(state, 0.1, 'Доля', 'shared', 'me', start);
  expect(state.activityPoints).toBe(1);
});

test('history entries have ids that every device derives alike, and the newest 160 stay', () => {
  const pay = (state: ReturnType<typeof pair>) =>
    balanceChange(state, 1, 'Сообщение', 'message', 'me', start);
  let state = pay(pair(0));
  expect(state.pointHistory).toEqual(pay(pair(5)).pointHistory);
  // These payments are alike down to the millisecond, so their ids differ just by the count that
  // `balanceChange` appends.
  for (let count = 0; count < 200; count += 1) state = pay(state);
  expect(state.pointHistory).toHaveLength(160);
  expect(new Set(state.pointHistory.map(({ id }) => id)).size).toBe(160);
  const next = balanceChange(state, 2, 'Игра', 'game', 'me', start + 1);
  expect(next.pointHistory.slice(1)).toEqual(state.pointHistory.slice(0, 159));
});

test('a daily reward is paid up to its limit, and anew after local midnight', () => {
  withTimeZone('Europe/Moscow', () => {
    // 23:59 in Moscow, so one minute later the key names 21 May and its count begins at 1.
    const evening = Date.parse('2026-05-20T20:59:00Z');
    const pay = (state: ReturnType<typeof pair>, now: number) =>
      dailyReward(state, 'message', 1, 'Сообщение', 'message', 2, now);
    const full = pay(pay(pair(0, { at: evening, seenAt: evening }), evening), evening);
    expect(full).toMatchObject({ activityPoints: 2, rewardCounts: { 'me:2026-05-20:message': 2 } });
    expect(pay(full, evening)).toBe(full);
    expect(pay(full, evening + 60_000).rewardCounts).toHaveProperty('me:2026-05-21:message', 1);
    const withRubies = pair(0, {}, { 'ruby:v1': start });
    expect(pay(withRubies, evening)).toBe(withRubies);
  });
});

// Days run from `at` to `seenAt`. With rubies they stay 0, so three quiet days don't make the
// heart angry, and 79 is one short of "hot".
test.each([
  ['new', pair(0), 'sleepy'],
  ['emptied', pair(0, { basis: 3 }), 'quiet'],
  ['just short of two days', pair(90, { seenAt: start + 2 * DAY - 1 }), 'hot'],
  ['two days', pair(90, { seenAt: start + 2 * DAY }), 'sleepy'],
  ['three days', pair(90, { seenAt: start + 3 * DAY }), 'angry'],
  ['three days with rubies', pair(79, { seenAt: start + 3 * DAY }, { 'ruby:v1': start }), 'playful'],
])('the mood of a heart: %s', (_, state, mood) => {
  expect(heartMood(state)).toBe(mood);
});

test('rubies stay, and a new heart is described as such', () => {
  const state = pair(40, {}, { 'ruby:v1': start });
  expect(heartValue(state, start + 30 * DAY)).toMatchObject({ raw: 40, days: 0, fraction: 1 });
  expect(heartDescription(pair(0))).toBe('Пока без общей активности.');
  expect(heartDescription(state)).toBe('Вы всё смелее выражаете желания.');
});
