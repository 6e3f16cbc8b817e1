/*
 * Compares the example state with what building it should add to the hand-written data, then
 * checks the shape of new ids and clock times.
 */
import { withTimeZone } from '@/domain/base/localTime';
import { initialState } from './initialState';
import { timeNow, uid } from './newIds';

test('the initial state is one that has been lived in', () => {
  const { messages, chatRead, sharedEvents, calendarPreferences, wishes, memories } = initialState;
  // The photo among the messages belongs to the memory with the same picture.
  expect(messages.map(({ id, momentId }) => [id, momentId])).toContainEqual(['m2', 'memory-1']);
  expect(memories).toHaveLength(5);
  const read = { m1: 'legacy', m2: 'legacy', m3: 'legacy', m4: 'legacy', m5: 'legacy' };
  expect(chatRead).toEqual({ me: read, partner: read });

  // The state itself lists the dinner alone; the other events are added while it is built.
  expect(sharedEvents.map(({ id }) => id)).toEqual([
    'event-dinner',
    'event-1',
    'event-2',
    'event-3',
    'event-4',
    'pair-date:anniversary',
  ]);
  for (const preferences of [calendarPreferences.me, calendarPreferences.partner]) {
    expect(Object.values(preferences).map(({ enabled }) => enabled)).toEqual(Array(6).fill(true));
  }
  expect(wishes.filter(({ done }) => done).map(({ id }) => id)).toEqual(['wish-9', 'wish-10']);
  // A round trip through JSON would fail here for a value such as a `Date` or NaN, which comes
  // back as something else.
  expect(JSON.parse(JSON.stringify(initialState))).toEqual(initialState);
});

test('new ids and times have the form that records are stored with', () => {
  expect(uid()).toMatch(/^\d{13}-[a-z\d]{1,5}$/);
  expect(uid()).not.toBe(uid());
  // Months count from zero, so 2 is March. 06:05 UTC is 09:05 in Moscow, three hours ahead.
  jest.useFakeTimers({ now: Date.UTC(2026, 2, 10, 6, 5) });
  expect(withTimeZone('Europe/Moscow', timeNow)).toBe('09:05');
  jest.useRealTimers();
});
