import { calendarReminder, plannedReminder, voice } from './dialogueTexts';

test('wishes are counted', () => {
  const texts = [1, 2, 5, 11, 21, 111].map((count) => voice.newWishes('Аня', count));
  expect(texts).toEqual([
    'Новое желание от: Аня.',
    '2 новых желания от: Аня.',
    '5 новых желаний от: Аня.',
    '11 новых желаний от: Аня.',
    '21 новое желание от: Аня.',
    '111 новых желаний от: Аня.',
  ]);
});

test('answers name the partner, or the pair when there is no name', () => {
  expect(['female', 'male', undefined].map((gender) => voice.waitingForAnswer(' Месяц ', gender))).toEqual([
    'Месяц ещё не ответила',
    'Месяц ещё не ответил',
    'Месяц: ответа пока нет',
  ]);
  expect([' ', 'Партнёр'].map((name) => voice.waitingForAnswer(name))).toEqual([
    'Ждём ответ партнёра',
    'Ждём ответ партнёра',
  ]);
  expect(['female', 'male', undefined].map((gender) => voice.answerToReveal(' Саша ', gender))).toEqual([
    'Саша дала ответ, напиши свой',
    'Саша дал ответ, напиши свой',
    'Саша: ответ готов, напиши свой',
  ]);
  expect(voice.answerToReveal(' ', 'male')).toBe('Пара ответила, напиши свой ответ');
});

test('a mood goes on with its detail', () => {
  expect(voice.moodMessage('😔', 'Грустно', 'Выслушай меня')).toBe('😔 Грустно, выслушай меня');
  expect(voice.moodMessage('😔', 'Грустно', '')).toBe('😔 Грустно');
});

test('a reminder names the activity, and a lead makes it an announcement', () => {
  const plan = { title: 'Вечер', activity: { kind: 'date', id: 'd', title: 'Ужин' } } as const;
  expect(calendarReminder({ ...plan, reminderLeadMinutes: 60 }, true)).toBe('Запланировано: «Ужин».');
  expect(calendarReminder({ ...plan, reminderLeadMinutes: 0 }, true)).toMatch(/^План ждёт вас: «Ужин»\. /);
  expect(calendarReminder({ title: 'Годовщина', kind: 'occasion' })).toBe('Сегодня: «Годовщина».');
  expect(calendarReminder(plan)).toMatch(/^Ваше время: «Ужин»\. /);
  expect(plannedReminder(plan, false)).toBe('По плану «Ужин». Всё в силе?');
  for (const text of [
    calendarReminder({ ...plan, visibility: 'private' }),
    calendarReminder(plan, false, true),
  ]) {
    expect(text).toBe('Запланировано: «Ужин».');
  }
});

test('nobody jokes about a plan that people have written down themselves', () => {
  const plan = { title: 'Похороны деда' };
  expect([calendarReminder(plan), calendarReminder(plan, true), plannedReminder(plan, false)]).toEqual([
    'Запланировано: «Похороны деда».',
    'Запланировано: «Похороны деда».',
    'По плану «Похороны деда».',
  ]);
});
