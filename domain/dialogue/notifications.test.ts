/*
 * Checks which switch governs the notice of a message and what a tap on it opens. Both tests build
 * system messages from a few fields, so a case shows just what decides it.
 */
import type { ChatMessage } from '@/domain/records/dialogue';
import { messageNotificationCategory, messageNotificationEnabled, messageTarget } from './notifications';

const message = (fields: Partial<ChatMessage>): ChatMessage => ({
  id: 'a',
  from: 'system',
  text: '',
  time: '12:00',
  ...fields,
});
const event = { key: 'a', updatedAt: 1, revision: 1 };

// `dailyTaskId` is looked at before the kind of card, so it wins over `scenarioSessionId`. With no
// other fields, it is the sender that decides: `pushActivities` for the system, `pushMessages` for
// a person.
test('the switch of a notice goes by the first thing that the message is about', () => {
  const cases: [Partial<ChatMessage>, string][] = [
    [{ from: 'me' }, 'pushMessages'],
    [{ from: 'me', scenarioSessionId: 's' }, 'pushActivities'],
    [{}, 'pushActivities'],
    [{ dailyTaskId: '2024-05-01', scenarioSessionId: 's' }, 'pushRoutine'],
    [{ eventKind: 'note' }, 'pushMessages'],
    [{ systemEvent: { ...event, kind: 'mood' } }, 'pushMood'],
    [{ systemEvent: { ...event, kind: 'plan' } }, 'pushCalendar'],
  ];
  for (const [fields, category] of cases) {
    expect(messageNotificationCategory(message(fields))).toBe(category);
    expect(messageNotificationEnabled({ [category]: false }, message(fields))).toBe(false);
  }
  // This message belongs to `pushActivities`, which is missing from the switches and so counts as
  // on.
  expect(messageNotificationEnabled({ pushMood: false }, message({}))).toBe(true);
});

test('a notice opens what its message is about, unless that was called off', () => {
  // Months count from 0 here, so 4 is May. Noon in local time gives the day `2024-05-01`.
  const plan = message({
    eventKind: 'calendar',
    targetId: 'trip',
    gameId: 'quiz',
    scheduledFor: new Date(2024, 4, 1, 12).getTime(),
    systemEvent: { ...event, kind: 'plan', status: 'pending' },
  });
  const target = { eventKind: 'calendar', targetId: 'trip', gameId: 'quiz', calendarDay: '2024-05-01' };
  expect(messageTarget(plan)).toEqual(target);
  // Cancelling drops `eventKind` and `targetId` only; the game and the day stay.
  const cancelled = { ...plan, systemEvent: { ...event, kind: 'plan', status: 'cancelled' } as const };
  expect(messageTarget(cancelled)).toEqual({ gameId: 'quiz', calendarDay: '2024-05-01' });
});
