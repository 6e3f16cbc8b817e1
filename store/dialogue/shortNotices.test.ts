import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { shortNotice } from './shortNotices';

const note = { id: 'n', title: 'В дорогу', text: '', color: '#000000', kind: 'list' } as const;
const task = { day: '2026-03-10', taskId: 'notice', createdAt: 0, answers: {} };
const event = { key: 'daily-answer:2026-03-10', kind: 'invitation', updatedAt: 0, revision: 1 } as const;

const state = pairState({
  notes: [note],
  dailyTasks: { '2026-03-10': { ...task, completedBy: ['partner'] } },
  customGames: [{ id: 'own', title: 'Наша', author: 'Аня', questions: [] }],
});
const asPartner: PairState = { ...state, activePerson: 'partner' };
const notice = (fields: Partial<ChatMessage>, seenBy = state) =>
  shortNotice(seenBy, chatMessage({ from: 'system', text: 'Текст', ...fields }));

test.each<[Partial<ChatMessage>, ReturnType<typeof shortNotice>]>([
  [{ gameId: 'guess-session:gone' }, { text: 'Текст', action: undefined }],
  [{ gameId: 'tic-tac-toe', targetId: 'table-game:t', tableInvitation: { owner: 'me' } }, { text: 'Текст' }],
  [{ scenarioSessionId: 'gone' }, { text: 'Сессия недоступна.', action: undefined }],
  [{ systemEvent: { ...event, key: 'plan-cancel:1', kind: 'plan', status: 'cancelled' } }, { text: 'Текст' }],
  [{ moodPromptDay: '2026-03-10' }, { text: 'Ты сегодня как?', action: 'Выбрать настрой' }],
  [{ eventKind: 'note', targetId: 'n', updates: 21 }, { text: 'Партнёр: 21 изменение в списке «В дорогу»' }],
  [
    { eventKind: 'note', targetId: 'n', updates: 0, actor: 'partner' },
    { text: 'Олег: 1 изменение в списке «В дорогу»' },
  ],
  [
    { gameId: 'own', text: 'Олег прошёл игру' },
    { text: 'Олег: пройдена игра «Наша»', action: 'Твой ход' },
  ],
  [
    { gameId: 'own', actor: 'me', activityStart: true },
    { text: 'Аня: начата игра «Наша»', action: 'Открыть' },
  ],
])('%j', (fields, expected) => {
  expect(notice(fields)).toEqual(expected);
});

test('a task calls on whoever has not done it yet', () => {
  const daily = { targetId: 'daily:2026-03-10', actor: 'partner' as const };
  const done = { text: 'Олег: задание для двоих выполнено', reward: 10 };
  expect(notice(daily)).toEqual({ ...done, action: 'Твой ход' });
  expect(notice(daily, asPartner)).toEqual(done);

  const answer = { systemEvent: event, dailyTaskId: '2026-03-10', text: 'Теперь твой ответ.' };
  expect(notice(answer)).toEqual({ text: 'Теперь твой ответ.', action: 'Ответить' });
  expect(notice(answer, asPartner)).toEqual({ text: 'Аня: ответа пока нет', action: 'Открыть задание' });
});

test.each([
  ['Вы прошли тест. +15 искр за двоих. Посмотрите ответы.', 'Вы прошли тест'],
  ['Список обновлён · 3 изменения', 'Список обновлён'],
  ['Олег добавил фото.', 'Олег: добавил фото'],
  ['Олег: новое фото', 'Олег: новое фото'],
  ['а'.repeat(150), `${'а'.repeat(137)}…`],
])('an old text is cut to its point: %s', (text, short) => {
  expect(notice({ text }).text).toBe(short);
});

test('a nameless partner is not taken for the author of everything', () => {
  expect(notice({ text: 'Новое фото' }, { ...state, partnerName: '' }).text).toBe('Новое фото');
});
