import { skippedAnswer } from '@/domain/activities/answers';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { forwardMessage, quoteMessage, systemQuoteTitle } from './messageQuotes';
import { messagePreview, messageText, questionAnswerContent } from './messageTexts';
import { chatPins } from './pins';
import { shortNotice } from './shortNotices';
import { visibleChatMessages } from './visibleMessages';

const question: ScenarioSession = {
  id: 's',
  gameId: 'single-question:q',
  title: 'Вопрос дня',
  activityKind: 'question',
  createdAt: 0,
  cards: [{ id: 'q', prompt: 'Море или горы?' }],
  index: 0,
  answers: {},
};
const asked = chatMessage({
  id: 'asked',
  from: 'system',
  text: 'Море или горы?',
  scenarioSessionId: 's',
  scenarioStepId: 'q',
});
const reply = (quoted: ChatMessage, fields: Partial<ChatMessage> = {}) =>
  chatMessage({
    id: 'reply',
    text: 'Ого',
    replyTo: { id: quoted.id, from: quoted.from, text: quoted.text, hasDrawing: false },
    ...fields,
  });
const shown = (fields: Partial<PairState>) => visibleChatMessages(pairState(fields));

describe('an answer that waits', () => {
  const secret = 'Ялта';
  // A message that holds an answer which is still hidden. No version should write one, but there may be some.
  const careless: ChatMessage = {
    ...asked,
    text: `Море или горы?\n\nОлег: ${secret}`,
    notificationText: secret,
    questionAnswer: { question: 'Море или горы?', answers: [{ name: 'Олег', text: secret }] },
    pinnedAt: 5,
  };
  const quoting = reply(careless, {
    replyTo: {
      id: 'asked',
      from: 'partner',
      text: secret,
      hasDrawing: false,
      scenarioSessionId: 's',
      scenarioStepId: 'q',
    },
  });
  const sessions: Record<string, Partial<ScenarioSession>> = {
    'for the other one': { answers: { q: { partner: secret } } },
    'for its time': { answers: { q: { me: 'Горы', partner: secret } }, revealAt: Date.now() + 3_600_000 },
    'in vain': { answers: { q: { me: skippedAnswer, partner: secret } } },
    'in a session broken off': { answers: { q: { me: 'Горы', partner: secret } }, cancelledAt: 5 },
  };

  test.each(Object.entries(sessions))('%s shows nowhere', (_, session) => {
    const state = pairState({
      scenarioSessions: [{ ...question, ...session }],
      messages: [careless, quoting],
    });
    const everything = [
      visibleChatMessages(state),
      visibleChatMessages({ ...state, messages: [quoting] }),
      messageText(state, careless),
      shortNotice(state, careless),
      questionAnswerContent(state, careless),
      systemQuoteTitle(state, careless),
      quoteMessage(state, careless),
      forwardMessage(state, careless, 'me', 'copy', '12:00'),
      chatPins(state),
    ];
    expect(JSON.stringify(everything)).not.toContain(secret);
    expect(visibleChatMessages(state, secret)).toEqual([]);
    expect(visibleChatMessages(state, 'море')).toHaveLength(1);
  });

  test('is quoted under the name of who gave it once it is open', () => {
    const answers = { q: { me: 'Горы', partner: secret } };
    const state = pairState({ scenarioSessions: [{ ...question, answers }], messages: [asked, quoting] });
    expect(quoteMessage(state, asked)).toMatchObject({ from: 'partner', text: secret });
    expect(visibleChatMessages(state)[1]?.replyTo).toMatchObject({ from: 'partner', text: secret });
    expect(visibleChatMessages(state, 'ялта')).toHaveLength(1);
    expect(visibleChatMessages(state, 'горы')).toEqual(visibleChatMessages(state).slice(0, 1));
  });

  test('is what a forwarded question shows, also to who has given it', () => {
    const answers = { q: { me: 'Горы', partner: secret } };
    const state = pairState({ scenarioSessions: [{ ...question, answers }], messages: [asked] });
    const copy = forwardMessage(state, asked, 'me', 'copy', '12:00');
    const his = { ...state, activePerson: 'partner' as const };
    const copyOfCopy = forwardMessage(his, copy, 'partner', 'again', '13:00');
    for (const reader of [state, his]) {
      const shown = visibleChatMessages({ ...reader, messages: [copy, copyOfCopy] });
      const one = { answers: [expect.objectContaining({ text: secret })] };
      expect(shown.map(({ questionAnswer }) => questionAnswer)).toMatchObject([one, one]);
    }
  });
});

test('a person sees neither what they dismissed nor what is meant for the other one', () => {
  const plan = {
    id: 'plan',
    title: 'Сюрприз',
    date: '',
    isoDate: '',
    visibility: 'private',
    owner: 'partner',
  } as const;
  const reminder = { from: 'system', scheduledEventId: 'e', text: 'Ваше время' } as const;
  const messages = [
    chatMessage({ id: 'task', from: 'system', dailyTaskId: '2026-03-10', scenarioReveal: true }),
    chatMessage({ ...reminder, id: 'private', eventKind: 'calendar', targetId: 'plan' }),
    chatMessage({ ...reminder, id: 'hers', notificationFor: 'me' }),
    chatMessage({ ...reminder, id: 'his', notificationFor: 'partner' }),
    // With 18+ switched off, it shows without its content.
    chatMessage({ ...reminder, id: 'adult', notificationFor: 'me', adult: true }),
  ];
  const dismissedSuggestions = {
    me: ['daily-task:2026-03-10', 'scheduled-suggestion:adult'],
    partner: [],
  };
  const seenBy = (activePerson: 'me' | 'partner') =>
    shown({ activePerson, messages, dismissedSuggestions, sharedEvents: [plan] }).map(({ id }) => id);
  expect(seenBy('me')).toEqual(['hers']);
  expect(seenBy('partner')).toEqual(['task', 'private', 'his']);
});

describe('a quote', () => {
  const quoteOf = (quoted: ChatMessage) => shown({ messages: [quoted, reply(quoted)] }).at(-1)?.replyTo;

  test('of a mood shows the mood under the name of who feels so', () => {
    const mood = chatMessage({
      actor: 'partner',
      text: '🙂 У меня всё в порядке.',
      moodMessage: { value: 'Норм', at: 0 },
    });
    expect(quoteOf(mood)).toMatchObject({ from: 'partner', text: '🙂 У меня всё в порядке.' });
  });

  test('of a message that is gone stays as it was, and so does the reply itself', () => {
    const message = reply(chatMessage());
    expect(shown({ messages: [message] })[0]).toBe(message);
  });

  test('names a private plan to nobody but its owner', () => {
    const plan = {
      id: 'e',
      title: 'Кольцо',
      date: '',
      isoDate: '',
      visibility: 'private',
      owner: 'partner',
    } as const;
    const state = pairState({ sharedEvents: [plan] });
    const message = chatMessage({ from: 'system', scheduledEventId: 'e', text: 'Ваше время: «Кольцо».' });
    expect(systemQuoteTitle(state, message)).toBe('План недоступен.');
    expect(systemQuoteTitle({ ...state, activePerson: 'partner' }, message)).toBe('Кольцо');
  });
});

test('a damaged quote takes no other message along', () => {
  const damaged = chatMessage({ id: 'b', replyTo: {} as ChatMessage['replyTo'] });
  expect(shown({ messages: [chatMessage({ id: 'a' }), damaged] }).map(({ id }) => id)).toEqual(['a', 'b']);
});

test.each<[Partial<ChatMessage>, string]>([
  [{ text: '' }, 'Сообщение'],
  [{ imageUri: 'file:///a' }, 'Фото · Привет'],
  [
    { text: '', voice: { uri: 'file:///a', seconds: 65.9, mimeType: 'audio/mp4' } },
    'Голосовое сообщение · 1:05',
  ],
  [{ text: '', drawing: ['#000|M0 0'] }, 'Рисунок'],
])('%j reads "%s" in one line, and is found by it', (fields, line) => {
  const message = chatMessage(fields);
  expect(messagePreview(message)).toBe(line);
  expect(visibleChatMessages(pairState({ messages: [message] }), line.toUpperCase())).toEqual([message]);
});

test.each([
  ['Кофе — это жизнь', 'кофе – это'],
  ['Кофе - это жизнь', 'кофе — это'],
  ['Идём в «Ёлку»', '"елку"'],
  ["Пьём 'чай'", '“чай”'],
  ['Список:\n\nчай\u00a0зелёный', 'список: чай зеленый'],
  ['Чай\u00a0зелёный', 'чай  зеленый'],
  // As some keyboards and files write it: a letter and its mark apart.
  ['Мои\u0306 чай', 'мой чай'],
  ['Ну…', 'ну...'],
])('%j is found by %j', (text, query) => {
  const message = chatMessage({ text });
  expect(visibleChatMessages(pairState({ messages: [message] }), query)).toEqual([message]);
});

test.each<[string, string | undefined]>([
  ['Море или горы?\n\nГоры', 'Горы'],
  ['Море или горы? \n\nГоры\n\nИ море', 'Горы\n\nИ море'],
  ['Море или горы?', undefined],
  ['Горы\n\nТочно?', undefined],
  ['Море или горы?\n\n ', undefined],
])('an answer sent as an ordinary message: %j', (text, answer) => {
  const content = questionAnswerContent(pairState(), chatMessage({ gameId: 'question', text }));
  expect(content?.answers).toEqual(answer && [{ name: 'Аня', text: answer }]);
});

test('a forwarded copy names the first author and stands for no event', () => {
  const event = { kind: 'mood', key: 'k', updatedAt: 0, revision: 1 } as const;
  const mood = chatMessage({
    actor: 'partner',
    systemEvent: event,
    moodMessage: { value: 'Норм', at: 0 },
    pinnedAt: 5,
  });
  const copy = forwardMessage(pairState(), mood, 'me', 'copy', '13:00');
  expect(JSON.parse(JSON.stringify(copy))).toEqual({
    id: 'copy',
    from: 'me',
    text: 'Привет',
    time: '13:00',
    forwardedFrom: { from: 'partner', time: '12:00', id: mood.id },
  });
  expect(forwardMessage(pairState(), copy, 'partner', 'again', '14:00').forwardedFrom).toEqual({
    from: 'partner',
    time: '12:00',
    id: 'copy',
  });
});
