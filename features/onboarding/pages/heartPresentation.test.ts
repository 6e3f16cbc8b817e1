/*
 * Checks which expression and name a pair's heart gets, from no partner up to many points.
 */
import type { PairState } from '@/domain/records/pairState';
import { heartPresentation } from './heartPresentation';

/**
 * The cast allows a state with only these fields. `basis` equals the points unless it is passed.
 */
const pair = (activityPoints: number, basis = activityPoints) =>
  ({
    activityPoints,
    heart: { basis, at: 1, seenAt: 1 },
    pointHistory: [],
    rewardCounts: {},
  }) as unknown as PairState;

// 19 and 20 points lie on either side of the limit for a playful heart.
test.each([
  ['nobody yet', undefined, false, 'sleepy', 'Партнёр пока не подключён'],
  ['a partner who has left', pair(50), true, 'sleepy', 'Партнёр пока не подключён'],
  ['a new pair', pair(0), false, 'sleepy', 'Начало вашей истории'],
  ['a few points', pair(19), false, 'sleepy', 'Тепло'],
  ['enough points', pair(20), false, 'playful', 'Горячо'],
  ['many', pair(80), false, 'hot', 'Пылает'],
] as const)('the heart with %s', (_, state, disconnected, expression, name) => {
  expect(heartPresentation(state, disconnected)).toMatchObject({ expression, name });
});
