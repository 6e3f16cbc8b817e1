import { timeOnDay } from '@/domain/base/localTime';
import { chatDateLabel, messageDay, startsMessageDay } from '@/features/dialogue/bubbles/messageDays';
import { sharedWishCaption } from '@/features/dialogue/sharedEntries/sharedWishes';
import { wish } from '@/features/space/wishes/testing/wish';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { checkinCardContent, planCardContent, wishCardContent } from './eventContents';
import { invitationContent } from './invitationContent';
import { isLongAnswer } from './questionSummary';
import { reminderScheduleLabel } from './reminderScheduleLabel';
import { plan } from './testing/events';

const now = timeOnDay('2026-12-17', '20:05');

test('every day has one separator, and so have messages without a day', () => {
  const messages = [
    {},
    { createdAt: 1e20 },
    { dailyTaskId: '2025-12-17' },
    { createdAt: now },
    { moodPromptDay: '2026-12-17' },
  ];
  const labels = messages.map(
    (message, index) => startsMessageDay(messages, index) && chatDateLabel(messageDay(message), now),
  );
  expect(labels).toEqual(['Без даты', false, '17 декабря 2025', '17 декабря', false]);
});

test.each([
  [0, 'female', undefined, undefined],
  [1, 'female', 'Выходные у моря', 'Аня добавила новое желание'],
  [3, 'male', 'Выходные у моря и ещё 2', 'Аня добавил 3 новых желания'],
  [21, undefined, 'Выходные у моря и ещё 20', 'Аня: добавлено 21 новое желание'],
])('a digest of %i wishes', (length, gender, title, subtitle) => {
  const wishes = Array.from({ length }, (_, id) => wish({ id: `${id}`, firstSharedDay: '2026-12-17' }));
  const digest = chatMessage({ wishDigest: { author: 'me', day: '2026-12-17' } });
  const content = wishCardContent(pairState({ wishes }), digest, gender);
  expect([content?.title, content?.subtitle]).toEqual([title, subtitle]);
});

test.each([
  [
    'plan',
    'Аня: план «Отменённый рейс» перенесён. Каждую неделю · 5 марта · 19:00.',
    'Отменённый рейс',
    'Перенесён на 5 марта, 19:00',
    true,
  ],
  [
    'plan',
    'Аня: план «Каток» изменён. Каждую неделю · 5 марта · 19:00.',
    'Каток',
    'Изменён: каждую неделю · 5 марта · 19:00',
    true,
  ],
  ['plan', 'Аня: встреча «Кино «Мир»» отменена.', 'Кино «Мир»', 'Встреча отменена', false],
  ['plan', 'План изменился', 'Кино', 'Перенесён на 20 декабря, 19:00', true],
  ['gone', 'План изменился', 'Совместный план', 'Время встречи изменено', false],
])('the card of a plan (%s): %s', (targetId, text, title, subtitle, chevron) => {
  const state = pairState({ sharedEvents: [plan({ isoDate: '2026-12-20' })] });
  expect(planCardContent(state, chatMessage({ targetId, text }), now)).toEqual({ title, subtitle, chevron });
});

test('a check-up is finished by its record, and without one by its message', () => {
  const systemEvent = { kind: 'result', key: 'c', updatedAt: 1, revision: 1 } as const;
  const title = (...pairCheckins: unknown[]) =>
    checkinCardContent(pairState({ pairCheckins }), chatMessage({ checkinSessionId: 'c', systemEvent }))
      .title;
  expect(title(null)).toBe('Чекап завершён');
  expect(title({ id: 'c', endedAt: 1, answers: { me: {} } })).toBe('Чекап');
  expect(title({ id: 'c', endedAt: 1, answers: { me: {}, partner: {} } })).toBe('Чекап завершён');
});

test.each([
  [now, plan({ recurrence: 'none' }), '17 декабря, 20:05'],
  [now, plan({ time: undefined, recurrence: 'none' }), '17 декабря'],
  [undefined, plan({ monthDay: '02-29', time: '', recurrence: 'yearly' }), '29 февраля · Каждый год'],
  [Number.NaN, plan({ isoDate: '', date: 'в субботу' }), 'в субботу, 19:00'],
  [undefined, undefined, '12:00'],
])('the schedule of a reminder (%#)', (scheduledFor, event, label) => {
  expect(reminderScheduleLabel({ scheduledFor, time: '12:00' }, event)).toBe(label);
});

test.each([
  [{ dateId: 'date-1', status: 'open' }, 'Ужин на ковре', 'Приглашаю на свидание'],
  [{ gameId: 'activity-21-1', status: 'completed' }, 'Прятки', 'Свидание завершено'],
  [{ gameId: 'gone', status: 'accepted' }, 'Прятки', 'Приглашение принято'],
  [{ gameId: 'gone', status: 'open' }, 'Прятки', 'Олег зовёт, открыть игру'],
] as const)('an invitation without a title of its own: %j', (fields, title, subtitle) => {
  const invitation = { title: '', by: 'partner', ...fields } as const;
  expect(invitationContent(pairState(), invitation, 'Зовёт в «Прятки».')).toMatchObject({ title, subtitle });
});

test('a wish without a description says who wants it', () => {
  expect(sharedWishCaption(' В июне ', 'Олег')).toBe('В июне');
  expect(sharedWishCaption(' ', 'Олег ', true)).toBe('Олег хочет это!');
  expect([sharedWishCaption('', ' ', true), sharedWishCaption()]).toEqual(['Хочу это!', 'Пара хочет это!']);
});

test('an answer is long from its 281st letter or its sixth line', () => {
  const answers = ['\n'.repeat(4).padEnd(280, 'я'), 'я'.repeat(281), '\n'.repeat(5)];
  expect(answers.map(isLongAnswer)).toEqual([false, true, true]);
});
