/*
 * Checks the menu of a message: what it says before deleting, which actions deleting sends, and
 * what can be copied or shared. Each test builds a pair state, often by running the real reducer,
 * mounts `MessageActions` with one message and presses buttons by their Russian names. The results
 * are read from the screen or from the actions and toasts that the mounted app has recorded.
 * Deleting takes two presses, and several tests change the state or the connection around them to
 * see that the menu follows.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { Share } from 'react-native';
import { alone } from '@/cloud/testing/accountSnapshot';
import type { ChatMessage } from '@/domain/records/dialogue';
import { mountScreen, type ScreenOptions } from '@/host/testing/mountScreen';
import { slowLine } from '@/host/testing/slowLine';
import { dateSurpriseKey } from '@/store/dates/dateSurprises';
import { reducer } from '@/store/rootReducer';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { NoticeHost } from '@/ui/noticeHost/NoticeHost';
import { MessageActions } from './MessageActions';

const nothing = () => {};
/**
 * The menu requires these callbacks, but no test here looks at whether they are called.
 */
const handlers = { onClose: nothing, onReply: nothing, onSent: nothing, onSaveMoment: nothing };

/**
 * What a row of the table about deletion may set: another message, an account or the state of the
 * sync. An absent message is replaced by a default one.
 */
type Case = { message?: ChatMessage } & Pick<ScreenOptions, 'account' | 'sync'>;

/**
 * The asynchronous `act` lets promises and state updates that follow the press settle before the
 * test goes on. The name has to match in full, so `Удалить` doesn't find the button `Удалить
 * сообщение`.
 */
const press = (name: string) => act(async () => fireEvent.press(screen.getByRole('button', { name })));

test.each([
  ['waits for the partner', undefined],
  ['was for the partner alone', 'one-way'],
] as const)('whoever deletes an answer that %s finds nothing of it in its card', async (_, interaction) => {
  // The same place goes into the answer and into the expected `withdraws`, so the deletion has to
  // name exactly the answer that was given.
  const place = { id: 's', cardId: 'a', person: 'me' } as const;
  const session = {
    ...{ id: 's', gameId: 'g', title: '', createdAt: 1, index: 0, answers: {}, interaction },
    ...{ activityKind: 'question' as const, cards: [{ id: 'a', prompt: 'Кофе или чай?' }] },
  };
  // The reducer itself makes the message of the answer, so its links to session `s` and card `a`
  // are those that the app would produce.
  const begun = reducer(pairState(), { type: 'SCENARIO_START', session });
  const state = reducer(begun, { type: 'SCENARIO_ANSWER', ...place, answer: 'Чай', now: 2 });
  const [message] = state.messages;
  const app = await mountScreen(<MessageActions message={message} {...handlers} />, {
    state,
    // The draft has stayed, since the question was closed before the answer had reached the server.
    deviceValues: { 'draft:session:s:a': 'Чай' },
    reducedMotion: true,
  });
  await press('Удалить');
  expect(screen.getByText(/твой ответ вместе с ним/)).toBeOnTheScreen();
  await press('Удалить сообщение');
  // `givenAt` is the 2 that was passed as `now` with the answer. An array in `toMatchObject` must
  // also have the same length, so these two actions are all that is sent. The draft lies on the
  // device under `draft:session:s:a`, while the action names it without `draft:`.
  expect(app.actions).toMatchObject([
    { type: 'MESSAGE_DELETE', withdraws: { ...place, givenAt: 2 } },
    { type: 'QUESTION_DRAFT', key: 'session:s:a', text: '' },
  ]);
  expect(app.toasts).toEqual(['Сообщение удалено.']);
});

test('a menu that has opened before her answer shows in the dialogue knows of it when she deletes', async () => {
  const session = {
    ...{ id: 's', gameId: 'g', title: '', createdAt: 1, index: 0, answers: {} },
    ...{ activityKind: 'question' as const, cards: [{ id: 'a', prompt: 'Кофе или чай?' }] },
  };
  const before = reducer(pairState(), { type: 'SCENARIO_START', session });
  const answer = {
    type: 'SCENARIO_ANSWER',
    id: 's',
    cardId: 'a',
    person: 'me',
    answer: 'Чай',
    now: 2,
  } as const;
  // The answered state is used just to obtain the message and is then dropped. The app is mounted
  // with `before`, in which the question has no answer yet.
  const [message] = reducer(before, answer).messages;
  const app = await mountScreen(<MessageActions message={message} {...handlers} />, {
    state: before,
    reducedMotion: true,
  });
  // The answer reaches the store after the menu has opened. The deletion can name it in
  // `withdraws` only if the menu looks at the current state and not at the one it was mounted
  // with.
  await app.dispatch(answer);
  await press('Удалить');
  await press('Удалить сообщение');
  // The empty object matches whatever the third action is, but the action has to be there, since
  // the lengths are compared.
  expect(app.actions).toMatchObject([
    answer,
    { type: 'MESSAGE_DELETE', withdraws: { id: 's', cardId: 'a' } },
    {},
  ]);
});

test('a card that the partner has answered meanwhile stays, and nobody says that it is gone', async () => {
  const session = {
    ...{ id: 's', gameId: 'g', title: '', createdAt: 1, index: 0, answers: {} },
    ...{ activityKind: 'question' as const, cards: [{ id: 'a', prompt: 'Кофе или чай?' }] },
  };
  const hers = reducer(pairState(), { type: 'SCENARIO_START', session });
  const answer = { type: 'SCENARIO_ANSWER', id: 's', cardId: 'a', answer: 'Чай' } as const;
  const state = reducer(hers, { ...answer, person: 'me', now: 2 });
  const app = await mountScreen(<MessageActions message={state.messages[0]} {...handlers} />, {
    state,
    reducedMotion: true,
  });
  await press('Удалить');
  // The partner's answer has to come between the two presses: the confirmation is already open,
  // and the second press meets a question that both have answered.
  app.partner({ ...answer, person: 'partner', now: 3 });
  await press('Удалить сообщение');
  expect(app.toasts).toEqual(['Ответы уже открылись, и сообщение осталось.']);
});

// The offsets are one hour ahead and one hour ago, in milliseconds. A pattern looks for a part of
// the note, while a string has to be the whole text, so the second row also rules out a mention of
// the invitation.
test.each([
  ['that is still to come', 3_600_000, /приглашение отменится/],
  ['that they have had', -3_600_000, 'Сообщение исчезнет из диалога у вас обоих.'],
] as const)('whoever deletes the card of a secret date %s reads what goes', async (_, ahead, note) => {
  const surprise = {
    ...{ id: 'd', materialId: 'date-1', createdBy: 'me' as const, createdAt: 1, remindAt: 1 },
    ...{ scheduledAt: Date.now() + ahead, preparation: '', timezone: 'Europe/Moscow' },
  };
  // The key made from the id `d` is both the id and the target of the message, which connects the
  // card to the date in the state below.
  const key = dateSurpriseKey('d');
  const message = chatMessage({ id: key, targetId: key, from: 'system' });
  const state = pairState({ messages: [message], dateSurprises: [surprise] });
  await mountScreen(<MessageActions message={message} {...handlers} />, { state, reducedMotion: true });
  await press('Удалить');
  expect(screen.getByText(note)).toBeOnTheScreen();
});

test.each([
  ['that the partner can still join', [], /приглашение отменится/],
  ['that is under way', [{ type: 'GUESS_JOIN', id: 'g' }], 'Сообщение исчезнет из диалога у вас обоих.'],
] as const)('whoever deletes the card of a game %s reads what goes', async (_, joined, note) => {
  const start = {
    type: 'GUESS_START',
    id: 'g',
    collectionId: 'guess-home',
    mode: 'two-devices',
  } as const;
  // The partner starts the game, and then the same state is seen as `me`, the one invited.
  // `joined` holds the actions that follow: an empty list leaves the invitation open, and
  // `GUESS_JOIN` puts the game under way.
  const invited = reducer(pairState({ activePerson: 'partner' }), start);
  const state = joined.reduce(reducer, { ...invited, activePerson: 'me' });
  await mountScreen(<MessageActions message={state.messages[0]} {...handlers} />, {
    state,
    reducedMotion: true,
  });
  await press('Удалить');
  expect(screen.getByText(note)).toBeOnTheScreen();
});

test('a photo is said to stay in the moments unless the server has refused it', async () => {
  const sent = {
    type: 'MESSAGE',
    message: chatMessage({ id: 'a', imageUri: 'https://a.example/a.jpg' }),
  } as const;
  const state = reducer(pairState(), sent);
  // The line starts from a pair state without the photo, whereas the app's own state already shows
  // it, as with a message that the server hasn't confirmed.
  const line = slowLine(pairState());
  await mountScreen(line.over(<MessageActions message={state.messages[0]} {...handlers} />), {
    state,
    reducedMotion: true,
  });
  await act(async () => fireEvent.press(screen.getByRole('button', { name: 'Удалить' })));
  // The pattern ends with `$`, so the sentence about the photo must be a text of its own and not
  // the end of this one.
  expect(screen.getByText(/у вас обоих\. Ответы на него останутся с цитатой\.$/)).toBeOnTheScreen();
  expect(screen.getByText('Фото останется в «Моментах» у вас обоих.')).toBeOnTheScreen();
  // The refusal arrives while the confirmation is open. The promise about the moments has to
  // disappear without another press, and `queryByText` is used because `getByText` would throw
  // when nothing is found.
  await line.change({ items: [{ id: 'item', action: sent, error: 'INVALID_MEDIA' }] });
  expect(screen.queryByText('Фото останется в «Моментах» у вас обоих.')).toBeNull();
});

const reminder = chatMessage({ from: 'system', scheduledEventId: 'plan', notificationFor: 'me' });
const forwarded = chatMessage({ questionAnswer: { question: 'Кофе или чай?', answers: [] } });
/**
 * The confirmed state lacks the message, and the queue still holds its `MESSAGE` action. The
 * default id of `chatMessage()` connects that action to the message shown in its row.
 */
const unsent = {
  confirmedState: pairState(),
  items: [{ id: 'item', action: { type: 'MESSAGE' as const, message: chatMessage() } }],
};

// The notes differ in whether the message goes from both dialogues or from one, and in whether
// replies are mentioned. In the row with hidden content, the menu gets a copy without
// `scheduledEventId`, while the state keeps the full message under the same id.
test.each([
  ['beside a partner', {}, /диалога у вас обоих\. Ответы/],
  ['alone', { account: alone }, /диалога\. Ответы/],
  ['before it was sent', { sync: unsent }, /диалога\. Ответы/],
  ['that reminds this person alone', { message: reminder }, 'Сообщение исчезнет из диалога.'],
  [
    'of that kind whose content is hidden',
    { message: { ...reminder, scheduledEventId: undefined }, state: pairState({ messages: [reminder] }) },
    'Сообщение исчезнет из диалога.',
  ],
  ['that forwards a question', { message: forwarded }, 'Сообщение исчезнет из диалога у вас обоих.'],
])(
  'whoever deletes a message %s reads from where it goes',
  async (_, { message, ...options }: Case, note) => {
    const shown = message ?? chatMessage();
    const state = pairState({ messages: [shown] });
    // The row's options are spread last, so a `state` given there replaces the one built above.
    await mountScreen(<MessageActions message={shown} {...handlers} />, {
      state,
      reducedMotion: true,
      ...options,
    });
    await press('Удалить');
    expect(screen.getByText(note)).toBeOnTheScreen();
  },
);

// `offered` is the number of buttons expected, both for copying and for sharing the text.
// `queryAllByRole` returns an empty list for 0, where `getByRole` would throw.
test.each([
  ['', 0],
  ['Море', 1],
])('only words can be copied: a photo with the text "%s"', async (text, offered) => {
  const message = chatMessage({ text, imageUri: 'https://a.example/a.jpg' });
  await mountScreen(<MessageActions message={message} {...handlers} />, { reducedMotion: true });
  expect(screen.queryAllByRole('button', { name: 'Скопировать' })).toHaveLength(offered);
  await press('Переслать');
  expect(screen.queryAllByRole('button', { name: 'Поделиться текстом' })).toHaveLength(offered);
});

test('a shared note is copied and handed on whole, as its card shows it', async () => {
  const item = (text: string, done: boolean) => ({
    id: text,
    type: 'check' as const,
    runs: [{ text }],
    done,
  });
  const nodes = [item('Чай', true), item('Хлеб', false)];
  const message = chatMessage({
    text: 'Заметка: Купить',
    sharedNote: { sourceId: 'n', title: 'Купить', nodes },
  });
  // The reader's own note has the same id `n` and title but other content. If the menu looked the
  // note up by id, `Кольцо` would turn up in the copied text.
  const note = { id: 'n', title: 'Купить', text: '', color: '#403022', document: [item('Кольцо', false)] };
  // The share sheet is made to fail, so nothing really opens. The call is recorded all the same,
  // and its first argument holds the text.
  const shared = jest.spyOn(Share, 'share').mockRejectedValue(new Error());
  const state = pairState({ messages: [message], notes: [note] });
  await mountScreen(<MessageActions message={message} {...handlers} />, { state, reducedMotion: true });
  // The title, an empty line, then one line for each item: `done: true` gives ☑ and `done: false`
  // gives ☐. The message's own text, `Заметка: Купить`, isn't part of it.
  const whole = 'Купить\n\n☑ Чай\n☐ Хлеб';
  await press('Скопировать');
  expect(screen.getByLabelText('Текст для копирования')).toHaveDisplayValue(whole);
  await press('Назад');
  await press('Переслать');
  await press('Другие приложения');
  expect(shared.mock.lastCall?.[0]).toMatchObject({ message: whole });
});

// Each row gives the buttons in the order of pressing, the notice while the action waits, and the
// notice once the connection is back.
test.each([
  [['Закрепить'], 'Отправится, когда появится связь', 'Этого сообщения больше нет.'],
  [['Удалить', 'Удалить сообщение'], 'Удалится, когда появится связь', 'Сообщение удалено.'],
])('%j without a connection, to what the partner deletes meanwhile', async (buttons, waiting, ended) => {
  const message = chatMessage({ id: 'a' });
  const state = pairState({ messages: [message] });
  const line = slowLine(state);
  // The notices are read from the screen here, so `NoticeHost` has to be mounted beside the menu.
  const menu = (
    <>
      <NoticeHost />
      <MessageActions message={message} {...handlers} />
    </>
  );
  await mountScreen(line.over(menu), { state, reducedMotion: true });
  // The connection has to be lost before the presses, or the action wouldn't have to wait.
  await line.change({ phase: 'offline' });
  for (const button of buttons) await press(button);
  expect(screen.getByText(waiting)).toBeOnTheScreen();
  // Back online, the queue is empty and the confirmed state has no message `a`, as after a
  // deletion by the partner. Pinning then has nothing left to act on, while for deleting the wish
  // is fulfilled anyway, hence the two different endings.
  await line.change({ phase: 'ready', items: [], confirmedState: pairState() });
  expect(screen.getByText(ended)).toBeOnTheScreen();
});
