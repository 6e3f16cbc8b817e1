/*
 * Checks both directions between a mood and its message: the text made from a mood record, and the
 * mood read back from the text of an older message. The projection tests then cover who appears as
 * the author and which fields are dropped.
 */
import type { ChatMessage } from '@/domain/records/dialogue';
import type { MoodRecord } from '@/domain/records/moods';
import { chatMessage } from '@/store/testing/pairState';
import { messageMood, moodMessageText, projectMoodMessage } from './moodMessages';

/**
 * Without the kind 'mood', `messageMood` wouldn't read the text of an older message at all.
 */
const event = { kind: 'mood', key: 'mood-change:1', updatedAt: 1, revision: 1 } as const;

// A wish without a sentence of its own, as in the 'listen' row, makes the whole text fall back to
// label and detail. A value without a rule gets '○' and keeps its name.
test.each<[Omit<MoodRecord, 'at'>, string]>([
  [{ value: 'Норм' }, '🙂 У меня всё в порядке.'],
  [{ value: 'Грустно', need: 'support' }, '😔 Мне сейчас грустно. Мне нужна твоя поддержка.'],
  [{ value: 'Грустно', care: 'space' }, '😔 Мне сейчас грустно. Хочу немного побыть в одиночестве.'],
  [{ value: 'Грустно', need: 'listen' }, '😔 Грустно, выслушай меня'],
  [{ value: 'Хочу нежности' }, '🤗 Хочу обниматься'],
  [{ value: 'Голод' as 'Норм' }, '○ Голод'],
])('%j reads "%s"', (mood, text) => {
  expect(moodMessageText(mood)).toBe(text);
});

describe('a message of an older version', () => {
  // `createdAt` is 7 because it becomes the `at` of the mood that is read.
  const older = (text: string, fields?: Partial<ChatMessage>) =>
    chatMessage({ from: 'system', actor: 'partner', systemEvent: event, createdAt: 7, text, ...fields });

  test.each([
    ['Олег: «Мне грустно». Сейчас подойдёт: Побудь рядом', { value: 'Грустно', at: 7, need: 'presence' }],
    ['Олег: «Я на нуле». Сейчас подойдёт: Тихий вечер', { value: 'На нуле', at: 7, need: 'quiet' }],
    ['Олег: «Грустно». Сейчас подойдёт: Нужно пространство', { value: 'Грустно', at: 7, care: 'space' }],
    ['Олег: «Скучаю по тебе»', { value: 'Скучаю', at: 7 }],
    ['Олег: «Хочу на море»', null],
    ['Олег выбирает настрой', null],
  ])('"%s" tells of %j', (text, mood) => {
    expect(messageMood(older(text))).toEqual(mood);
  });

  test('keeps the words of its time, and is its author’s', () => {
    const message = older('Олег: «Мне грустно». Сейчас подойдёт: Побудь рядом', { targetId: 'mood' });
    const text = '🥺 Мне грустно, побудь рядом';
    const { targetId: _, ...shown } = message;
    expect(projectMoodMessage(message)).toEqual({ ...shown, from: 'partner', text, notificationText: text });
    // With no actor the author would be 'system', so the very same object comes back.
    const anonymous = older('Олег: «Мне грустно»', { actor: undefined });
    expect(projectMoodMessage(anonymous)).toBe(anonymous);
  });
});

test('only the message itself shows as written by whoever feels so, a forwarded copy stays as it is', () => {
  const moodMessage: MoodRecord = { value: 'Норм', at: 7 };
  const message = chatMessage({ actor: 'partner', systemEvent: event, eventKind: 'activity', moodMessage });
  // A message that carries its mood keeps its stored text. Only older ones get a new one.
  expect(projectMoodMessage(message)).toMatchObject({ from: 'partner', text: 'Привет' });
  expect(projectMoodMessage(message)).not.toHaveProperty('eventKind');
  // `forwardedFrom` is checked before `moodMessage`, so even a copy that carries a mood is left
  // alone.
  const forwarded = { ...message, forwardedFrom: { from: 'partner' as const, time: '10:00' } };
  expect(projectMoodMessage(forwarded)).toBe(forwarded);
});
