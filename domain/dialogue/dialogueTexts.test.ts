/*
 * Pins down the Russian sentences where a count, a gender, a missing name or the kind of plan
 * changes the wording. The first tests call single phrases of `voice`; the rest compare the two
 * reminder functions, which choose between a cheerful, an asking and a neutral text.
 */
import { calendarReminder, plannedReminder, voice } from './dialogueTexts';

test('wishes are counted', () => {
  // A single wish is written without its number. 21 takes the singular form as well but keeps the
  // number, while 11 and 111 take the same form as 5.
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
  // A blank name is checked before the gender, so "male" has no effect here.
  expect(voice.answerToReveal(' ', 'male')).toBe('Пара ответила, напиши свой ответ');
});

test('a mood goes on with its detail', () => {
  // Only the first letter of the detail becomes small, as it continues the sentence. An empty
  // detail adds no comma.
  expect(voice.moodMessage('😔', 'Грустно', 'Выслушай меня')).toBe('😔 Грустно, выслушай меня');
  expect(voice.moodMessage('😔', 'Грустно', '')).toBe('😔 Грустно');
});

const activity = { kind: 'date', id: 'd', title: 'Ужин' } as const;

test('a reminder names the activity, and a lead makes it an announcement', () => {
  const plan = { title: 'Вечер', activity };
  // A lead of 60 minutes gives the neutral text even when late. A lead of 0, or none at all,
  // counts as due now, and only then does lateness change the opening.
  expect(calendarReminder({ ...plan, reminderLeadMinutes: 60 }, true)).toBe('Запланировано: «Ужин».');
  expect(calendarReminder({ ...plan, reminderLeadMinutes: 0 }, true)).toMatch(/^План ждёт вас: «Ужин»\. /);
  expect(calendarReminder(plan)).toMatch(/^Ваше время: «Ужин»\. /);
  expect(calendarReminder({ ...plan, visibility: 'private' })).toBe('Запланировано: «Ужин».');
});

// The last two columns are the texts without and with a day. An empty day is left out together
// with its comma. An occasion is checked first, and a private plan reads as it would for somebody
// alone.
test.each([
  [{ activity }, false, 'По плану «Ужин». Всё в силе?', 'По плану «Ужин», 5 марта. Всё в силе?'],
  [{ activity }, true, 'Запланировано: «Ужин».', 'Запланировано: «Ужин», 5 марта.'],
  [{ visibility: 'private' }, false, 'Запланировано: «Вечер».', 'Запланировано: «Вечер», 5 марта.'],
  [{ kind: 'occasion' }, false, 'Сегодня: «Вечер».', 'Скоро: «Вечер», 5 марта.'],
] as const)('a phone reminds by itself of %j (alone: %s)', (fields, alone, now, ahead) => {
  const plan = { title: 'Вечер', ...fields };
  expect([plannedReminder(plan, '', alone), plannedReminder(plan, '5 марта', alone)]).toEqual([now, ahead]);
});

// Without an `activity` neither function asks a question or cheers, whether the reminder is late
// or not.
test('nobody jokes about a plan that people have written down themselves', () => {
  const plan = { title: 'Похороны деда' };
  expect([calendarReminder(plan), calendarReminder(plan, true), plannedReminder(plan, '', false)]).toEqual([
    'Запланировано: «Похороны деда».',
    'Запланировано: «Похороны деда».',
    'По плану «Похороны деда».',
  ]);
});
