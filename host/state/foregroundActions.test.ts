/*
 * Feeds the actions that `foregroundActions` gives back through the reducer to see that they are
 * not given again, and checks which times `outgoingActionTime` keeps.
 */
import { reducer } from '@/store/reducer';
import { pairState } from '@/store/testing/pairState';
import { foregroundActions, outgoingActionTime } from './foregroundActions';

const now = Date.parse('2025-03-08T12:00:00Z');
const types = (...rest: Parameters<typeof foregroundActions>) =>
  foregroundActions(...rest).map(({ type }) => type);

test('a connected pair is visited once a day', () => {
  const state = pairState({ calendarStartedAt: now });
  expect(types(state, now, false, 180)).not.toContain('RUBY_VISIT');
  const actions = foregroundActions(state, now, true, 180);
  expect(actions[0]).toEqual({ type: 'RUBY_VISIT', utcOffsetMinutes: 180, now });
  // With these actions applied, an hour later neither the visit nor the tick would change the
  // state. After 24 hours the visit is due again.
  const visited = actions.reduce((reached, action) => reducer(reached, action), state);
  expect(types(visited, now + 3_600_000, true, 180)).toEqual([]);
  expect(types(visited, now + 86_400_000, true, 180)).toContain('RUBY_VISIT');
});

test('an action keeps a time that has been, and no other', () => {
  const done = { type: 'HEART_TICK', now: now - 60_000 } as const;
  // `toBe` asks for the same object: an action whose time is kept is not copied.
  expect(outgoingActionTime(done, now)).toBe(done);
  for (const wrong of [undefined, 0, -1, Number.NaN, now + 60_000]) {
    expect(outgoingActionTime({ type: 'HEART_TICK', now: wrong }, now)).toEqual({ type: 'HEART_TICK', now });
  }
});
