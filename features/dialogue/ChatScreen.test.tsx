/*
 * Tests the whole dialogue screen the way a person uses it: they find things by label or text,
 * press and type, and then look at the screen, the store or the toasts. Most start from a prepared
 * pair state, mounted with `mountScreen`, whose result also plays the partner, records actions and
 * keeps the values of the device. Motion is reduced in every mount. A restart of the application
 * is imitated by drawing `Dialogue` again under another key, which throws away the state of its
 * components but keeps the store and the device values.
 */
import { act, fireEvent, screen, waitFor, waitForElementToBeRemoved } from '@testing-library/react-native';
import type { ComponentProps } from 'react';
import { Dimensions, Image } from 'react-native';
import { useSharedValue } from 'react-native-reanimated';
import { encodeMediaAnswer } from '@/domain/activities/answers';
import { dateInterestText } from '@/domain/activities/dateInterest';
import { dayStamp, localClock, timeOnDay, withTimeZone } from '@/domain/base/localTime';
import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import type { ChatMessage } from '@/domain/records/dialogue';
import { wish } from '@/features/space/wishes/testing/wish';
import { mountScreen } from '@/host/testing/mountScreen';
import { turnTo } from '@/platform/testing/phone/system';
import { forwardMessage, quoteMessage } from '@/store/dialogue/messageQuotes';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { ChatScreen } from './ChatScreen';
import { answer, answeredByBoth, ask, by } from './cards/testing/events';
import * as sides from './messages/messageSides';

/**
 * One set of mocks for all the ways out of the screen. Tests look here to see where a press has
 * led.
 */
const routes = {
  onBack: jest.fn(),
  onBackComplete: jest.fn(),
  onOpenEvent: jest.fn(),
  onTask: jest.fn(),
  onGame: jest.fn(),
  onDate: jest.fn(),
  onOpenMaterial: jest.fn(),
  onAddSpark: jest.fn(),
  openNewest: jest.fn(),
};

/**
 * A component and not a plain element, because `useSharedValue` is a hook. The given props come
 * last and replace the defaults.
 */
function Dialogue(props: Partial<ComponentProps<typeof ChatScreen>>) {
  return <ChatScreen active offset={useSharedValue(0)} backLabel="Вернуться: Игры" {...routes} {...props} />;
}

/**
 * The messages get the ids m0, m1 and so on in their order, and come from the partner unless the
 * fields say otherwise.
 */
function mountDialogue(...fields: Partial<ChatMessage>[]) {
  const messages = fields.map((each, index) => chatMessage({ id: `m${index}`, from: 'partner', ...each }));
  return mountScreen(<Dialogue />, { state: pairState({ messages }), reducedMotion: true });
}

/**
 * The asynchronous `act` lets promises started by the press settle before the test goes on.
 */
const press = (name: string) => act(async () => fireEvent.press(screen.getByRole('button', { name })));
/**
 * Replaces the whole text of the field, as `changeText` does, and adds nothing to what was there.
 */
const type = (text: string) => fireEvent.changeText(screen.getByLabelText('Сообщение'), text);
/**
 * Opens the menu through the accessibility action, so no long touch has to be imitated. If several
 * elements bear the label, the first is taken.
 */
const openMenu = (label: string) =>
  fireEvent(screen.getAllByLabelText(label)[0] as never, 'accessibilityAction', {
    nativeEvent: { actionName: 'longpress' },
  });

test('a reply carries its quote, and empties the composer', async () => {
  const app = await mountDialogue({ text: 'Чай?' });
  openMenu('Чай?');
  await press('Ответить');
  await screen.findByRole('button', { name: 'Отменить ответ' });
  // Something is written before the restart, and so the reply outlives it. In the next test
  // nothing is written, and the reply is gone.
  type(' Д');
  // The application is ended and started again in between.
  screen.rerender(<Dialogue key="again" />);
  type(' Да ');
  await press('Отправить сообщение');
  // The spaces around the text are removed, and the answered message is still m0 after the
  // restart.
  expect(app.state().messages.at(-1)).toMatchObject({ from: 'me', text: 'Да', replyTo: { id: 'm0' } });
  expect(screen.getByLabelText('Сообщение')).toHaveDisplayValue('');
  expect(screen.queryByRole('button', { name: 'Отменить ответ' })).toBeNull();
});

test('what is written after a restart is no answer to a question that was only picked before', async () => {
  const state = by(pairState(), 'partner', ask({ id: 'q', prompt: 'Море или горы?' }));
  const app = await mountScreen(<Dialogue />, { state, reducedMotion: true });
  fireEvent(screen.getByRole('button', { name: /^Море или горы/ }), 'accessibilityAction', {
    nativeEvent: { actionName: 'longpress' },
  });
  await press('Ответить');
  await screen.findByRole('button', { name: 'Отменить ответ' });
  screen.rerender(<Dialogue key="again" />);
  // The reply may still show just after the restart, so the test waits until it has gone.
  await waitFor(() => expect(screen.queryByRole('button', { name: 'Отменить ответ' })).toBeNull());
  type('Купи молоко');
  await press('Отправить сообщение');
  // An array has to match in its length too, so this also says that no other action was
  // dispatched.
  expect(app.actions).toMatchObject([{ type: 'MESSAGE', message: { text: 'Купи молоко' } }]);
  // Checked separately, because `toMatchObject` passes over fields that it isn't told about.
  expect(app.state().messages.at(-1)?.replyTo).toBeUndefined();
});

test('in the largest letters the empty field still says all of its hint', async () => {
  const window = Dimensions.get('window');
  Dimensions.set({ window: { ...window, fontScale: 2 } });
  await mountDialogue();
  // The hints are recognized by their last character. Hidden elements have to be included, since
  // the hint is hidden from screen readers.
  const hint = () => screen.getByText(/[…?]$/, { includeHiddenElements: true });
  // The event goes up from the text to the view around it, whose `onLayout` takes 160 as the room
  // for the hint.
  await act(async () => fireEvent(hint(), 'layout', { nativeEvent: { layout: { width: 160 } } }));
  // The system asks for 2, so a smaller limit means that the hint has been held back. The limit is
  // 160 divided by the hint's width at normal size, so less than 1.9 stands for a hint wider than
  // about 84.
  expect(hint().props.maxFontSizeMultiplier).toBeLessThan(1.9);
  // The font scale belongs to the whole process, so it is put back for the tests that follow.
  Dimensions.set({ window });
});

test('what only a newer version can show is no empty bubble', async () => {
  // The unknown field comes in through a spread, because TypeScript would refuse it if it were
  // written out directly.
  await mountDialogue({ text: '', ...{ sticker: 'cat' } });
  expect(screen.getByText(/Обнови Kerno/)).toBeOnTheScreen();
});

test('a message that was being typed when the application ended is still there', async () => {
  const app = await mountScreen(<Dialogue />, {
    deviceValues: { 'dialogue-draft': 'Купи ' },
    reducedMotion: true,
  });
  expect(screen.getByLabelText('Сообщение')).toHaveDisplayValue('Купи ');
  type('Купи хлеб');
  // The draft is written to the device with the typing itself, not when the screen closes.
  expect(app.deviceValues.get('dialogue-draft')).toBe('Купи хлеб');
  await press('Отправить сообщение');
  // Sending clears the draft, or the sent text would return at the next start.
  expect(app.deviceValues.get('dialogue-draft')).toBeNull();
});

test('a reply that is sent out of a search shows among the newest messages', async () => {
  await mountDialogue({ text: 'Купи ещё чаю' }, { text: 'Спокойной ночи' });
  await press('Поиск в чате');
  // Capitals and "Е" instead of "ё": the search has to find the word in spite of both.
  fireEvent.changeText(screen.getByLabelText('Поиск по переписке'), 'ЕЩЕ');
  expect(screen.getByText(/^Купи ещё чаю/)).toBeOnTheScreen();
  expect(screen.queryByText(/^Спокойной ночи/)).toBeNull();
  type('Купил');
  await press('Отправить сообщение');
  expect(screen.getByText(/^Купил/)).toBeOnTheScreen();
  // The message that the search had hidden is back, and the next line checks that the search field
  // has gone: sending has ended the search.
  expect(screen.getByText(/^Спокойной ночи/)).toBeOnTheScreen();
  expect(screen.queryByLabelText('Поиск по переписке')).toBeNull();
});

test('a search without a connection says that it has seen only what the phone holds', async () => {
  const state = pairState({ messages: [chatMessage({ id: 'm', text: 'Купи ещё чаю' })] });
  // The offline phase is what makes the notice speak of this phone.
  const sync = { status: { phase: 'offline', pending: 0 } as const };
  await mountScreen(<Dialogue />, { state, sync, reducedMotion: true });
  await press('Поиск в чате');
  const search = screen.getByLabelText('Поиск по переписке');
  fireEvent.changeText(search, 'кофе');
  // Nothing matches the first word, so the notice appears. The second word is in the message, and
  // the notice has to go.
  expect(screen.getByText(/^На этом телефоне ничего не нашлось/)).toBeOnTheScreen();
  fireEvent.changeText(search, 'чаю');
  expect(screen.queryByText(/ничего не нашлось/)).toBeNull();
});

test('a message from another time zone is told by the clock of the reader, also to a screen reader', async () => {
  // `time` is what the sender's clock showed, and `createdAt` is the moment itself. The two differ
  // on purpose, so that 19:04 can come only from the moment.
  await mountDialogue({ text: 'Я доехал', time: '02:04', createdAt: timeOnDay(dayStamp(), '19:04') });
  expect(screen.getByText('19:04')).toBeOnTheScreen();
  expect(screen.getByLabelText('Я доехал')).toHaveAccessibilityValue({ text: /, 19:04$/ });
});

test('after a flight the messages tell the time of the new zone, and the list stays where it is', async () => {
  const createdAt = timeOnDay(dayStamp(), '19:04');
  await mountDialogue({ text: 'Взлетаем', createdAt });
  const list = screen.getByTestId('dialogue-messages');
  withTimeZone('Pacific/Marquesas', () => {
    // Going to the background and coming back is what lets the screen notice the new zone.
    turnTo('background');
    turnTo('active');
    // The expected time is worked out inside the callback, while the other zone is in force.
    expect(screen.getByText(localClock(createdAt))).toBeOnTheScreen();
  });
  expect(screen.queryByText('19:04')).toBeNull();
  // `toBe` compares identity: a list that had been mounted anew would be another object and would
  // have lost its place.
  expect(screen.getByTestId('dialogue-messages')).toBe(list);
});

test('every kind of bubble is drawn, and the panel goes with its message', async () => {
  // The key is also the `targetId` of the last message below, which ties the event to it.
  const asked = { kind: 'invitation', key: 'mood-request:1', updatedAt: 1, revision: 1 } as const;
  // The order counts: the file is the second message and so gets the id m1, which is deleted
  // further down.
  const app = await mountDialogue(
    { text: 'Закат', imageKey: 'city', reactions: { me: ['🔥'] }, pinnedAt: 1 },
    { text: '', file: { uri: 'file:///a', name: 'Билет.pdf', size: 2048 } },
    { text: '', location: { latitude: 55.5, longitude: 37.123456 } },
    { text: '', voice: { uri: 'file:///v', seconds: 3, mimeType: 'audio/mp4' } },
    { text: '', drawing: [], forwardedFrom: { from: 'system', time: '10:00' } },
    { questionAnswer: { question: 'Кто?', answers: [{ name: 'Олег', text: 'Я' }] } },
    { from: 'system', targetId: 'mood-request:1', actor: 'me', systemEvent: asked },
  );
  // 2048 bytes are told as 2 КБ. Coordinates have five decimals, so 55.5 is filled up to 55.50000
  // and 37.123456 is rounded to 37.12346.
  for (const text of ['2 КБ', '55.50000, 37.12346', 'Переслано · Событие', 'Кто?', /^Как ты сегодня\?/]) {
    expect(screen.getByText(text)).toBeOnTheScreen();
  }
  openMenu('Открыть файл: Билет.pdf');
  await press('Ещё эмодзи');
  // The message goes while its panel is open, and the panel mustn't stay behind with buttons for
  // something that no longer exists.
  app.partner({ type: 'MESSAGE_DELETE', id: 'm1' });
  expect(screen.queryByRole('button', { name: 'Ответить' })).toBeNull();
});

// Each row holds the label of the bubble, the picture in the message and the expected toast.
test.each([
  ['Фото', { imageKey: 'city' }, 'Фото сохранено в моменты.'],
  ['Рисунок', { drawing: ['#D9694F|M 8 2 L 6 9'] }, 'Рисунок сохранён в моменты.'],
])('«%s» is saved by that name', async (label, picture, notice) => {
  const app = await mountDialogue({ text: '', ...picture });
  openMenu(label);
  await press('Сохранить в Моменты');
  // The whole list is compared, so a second toast would fail the test as well.
  expect(app.toasts).toEqual([notice]);
});

test('neither typing nor a new message works the other bubbles out again', async () => {
  const app = await mountDialogue(...['а', 'б', 'в', 'г', 'д'].map((text) => ({ text })));
  // `hasMedia` is called with the message when a bubble is drawn, so its calls tell which bubbles
  // were worked out. The spy is set after mounting, which keeps the first drawing out of the
  // count.
  const drawn = jest.spyOn(sides, 'hasMedia');
  // A bubble may ask more than once, so each id is counted once. Sorting makes the order of
  // drawing irrelevant.
  const drawnIds = () => [...new Set(drawn.mock.calls.map(([{ id }]) => id))].sort();
  type('Привет');
  // Typing changes the composer alone.
  expect(drawnIds()).toEqual([]);
  app.partner({ type: 'MESSAGE', message: chatMessage({ id: 'new', from: 'partner' }) });
  // The five older bubbles must not be drawn again for the arrival of a sixth.
  expect(drawnIds()).toEqual(['new']);
  drawn.mockRestore();
});

test('a message that cannot be drawn leaves its words, and the others alone', async () => {
  // React reports the caught error to the console, which is expected here and is kept out of the
  // output.
  const complaint = jest.spyOn(console, 'error').mockImplementation(() => {});
  // A location without coordinates makes the drawing of this bubble throw.
  await mountDialogue({ text: 'Сломано', location: {} as never }, { text: 'Цело' });
  expect(screen.getByText('Сломано')).toBeOnTheScreen();
  expect(screen.getByText(/^Цело/)).toBeOnTheScreen();
  complaint.mockRestore();
});

test('a mood that was asked for while the dialogue was away is asked when it comes', async () => {
  // The request arrives while the dialogue is inactive, and nothing is asked yet.
  await mountScreen(<Dialogue active={false} moodRequest={2} />, { reducedMotion: true });
  expect(screen.queryByRole('button', { name: 'Готово' })).toBeNull();
  // The same request is drawn again with the dialogue active. Its number hasn't changed, so the
  // sheet has to open because of the activity.
  screen.rerender(<Dialogue moodRequest={2} />);
  await screen.findByRole('button', { name: 'Готово' });
});

/**
 * Pictures that come with an address. Images bundled with the application have a source without
 * `uri` and are passed over.
 */
const pictures = () => screen.UNSAFE_getAllByType(Image).filter(({ props }) => props.source?.uri);

test('a photo that cannot be shown says so until the connection is back', async () => {
  await mountDialogue({ imageUri: 'file:///gone.jpg' });
  // Answers at once with a size of 4 by 3, as if the address could be reached again. It is in
  // place before the error is fired, so the next attempt finds it.
  const asked = jest.spyOn(Image, 'getSize').mockImplementation((_, answer) => answer?.(4, 3) as never);
  fireEvent(pictures()[0] as never, 'error');
  expect(screen.getByText('Фото недоступно')).toBeOnTheScreen();
  await waitForElementToBeRemoved(() => screen.queryByText('Фото недоступно'));
  // The notice is gone, and the picture itself is back, once.
  expect(pictures()).toHaveLength(1);
  asked.mockRestore();
});

test.each(['me', 'partner'] as const)(
  'of two photo answers %s sees their own first',
  async (activePerson) => {
    // Each photo bears the name of whoever gave it, so the address tells whose it is.
    const photo = (name: string) =>
      encodeMediaAnswer({ kind: 'photo', uri: `file:///${name}`, mimeType: 'image/png' });
    const card = { id: 'q', prompt: 'Что за окном?', answerFormat: 'photo' } as const;
    const state = answeredByBoth(pairState({ activePerson }), card, photo('me'), photo('partner'));
    await mountScreen(<Dialogue />, { state, reducedMotion: true });
    // The elements come in the order of the tree, so the first address belongs to the answer drawn
    // first.
    await waitFor(() => expect(pictures()[0]?.props.source.uri).toBe(`file:///${activePerson}`));
  },
);

test('a note, a quote and a link are drawn in their bubbles', async () => {
  const url = 'https://domiki.example/';
  const nodes = [{ id: 'n1', type: 'image', imageKey: 'cabin' }] as never;
  // The note's source and the quoted message don't exist in the state, so both have to be drawn
  // from the copies that the messages carry.
  await mountDialogue(
    { text: '', sharedNote: { sourceId: 'gone', title: 'Что взять', nodes } },
    { replyTo: { id: 'deleted', from: 'me', text: 'Закат', imageKey: 'city', hasDrawing: false } },
    { text: url, linkPreviews: [{ url, title: 'Домик', imageUri: `${url}a.jpg`, preview: 'ready' }] },
  );
  expect(screen.getByText('Что взять')).toBeOnTheScreen();
  expect(screen.getByRole('link', { name: 'Открыть ссылку: Домик' })).toBeOnTheScreen();
  // The quote leads to a message that is gone, and the press is answered with an explanation.
  await press('Ответ на сообщение: Фото · Закат');
  expect(await screen.findByText('Исходное сообщение удалено. Цитата осталась.')).toBeOnTheScreen();
});

test('whoever has left keeps their name in what is quoted of them', async () => {
  const replyTo = { id: 'his', from: 'partner', text: 'Спишь?', hasDrawing: false } as const;
  const messages = [chatMessage({ text: 'Уже нет', replyTo })];
  // The current name is empty, as it is once the partner has left, and the name to show stands
  // among the former ones.
  const state = pairState({ partnerName: '', formerNames: { partner: 'Борис' }, messages });
  await mountScreen(<Dialogue />, { state, reducedMotion: true });
  expect(screen.getByText('Борис')).toBeOnTheScreen();
});

test('a wish that is being changed stays open when the partner deletes its message', async () => {
  const shared = { sourceId: 'sea', title: 'Выходные у моря', description: '' };
  const app = await mountScreen(<Dialogue />, {
    state: pairState({ wishes: [wish()], messages: [chatMessage({ from: 'partner', sharedWish: shared })] }),
    reducedMotion: true,
  });
  await act(async () => fireEvent.press(screen.getByText('Выходные у моря')));
  await press('Изменить');
  fireEvent.changeText(screen.getByLabelText('Описание желания'), 'В июне');
  // The message is deleted beneath the open editor. The fallback to an empty id is there for the
  // type.
  app.partner({ type: 'MESSAGE_DELETE', id: app.state().messages[0]?.id ?? '' });
  // The unsaved words are still there, so the editor has been neither closed nor mounted anew.
  expect(screen.getByLabelText('Описание желания')).toHaveDisplayValue('В июне');
});

test('the notice of a wish that was shared again leads to the dialogue, also from elsewhere', async () => {
  const shared = { sourceId: 'sea', title: 'Выходные у моря', description: '' };
  const state = pairState({ wishes: [wish()], messages: [chatMessage({ sharedWish: shared })] });
  await mountScreen(<Dialogue />, { state, reducedMotion: true });
  await press('Выходные у моря');
  await press('Поделиться');
  await press('В наш диалог');
  await press('Закрыть');
  // The dialogue is inactive now, but the notice with its button has to remain.
  screen.rerender(<Dialogue active={false} />);
  await press('Перейти в диалог');
  expect(routes.openNewest).toHaveBeenCalled();
});

test('a question is worded for its reader also where it is pinned, quoted and held', async () => {
  // Both endings stand in the text, so each place that shows the question has to choose one for
  // its reader.
  const card = { id: 'q', prompt: 'Каким(ой) ты хотел(а) казаться?' };
  const asked = by(pairState(), 'partner', ask(card), answer('partner', 'q', 'Умной'));
  const [question = chatMessage()] = asked.messages;
  const replyTo = quoteMessage(asked, question);
  // The question is pinned and quoted in a reply, which makes three places together with its own
  // bubble.
  const state = by(
    asked,
    'me',
    { type: 'MESSAGE_PIN', id: question.id },
    { type: 'MESSAGE', message: chatMessage({ id: 'reply', replyTo }) },
  );
  await mountScreen(<Dialogue />, { state, reducedMotion: true });
  const asking = /^Какой ты хотела казаться\?/;
  expect(screen.getAllByText(asking)).toHaveLength(3);
  // The last matching button is the one to be held.
  const [held] = screen.getAllByRole('button', { name: asking }).slice(-1);
  fireEvent(held as never, 'accessibilityAction', { nativeEvent: { actionName: 'longpress' } });
  await screen.findByRole('button', { name: 'Ответить' });
  // `getByText` fails on more than one match, so the question must be found exactly once while the
  // menu is open.
  expect(screen.getByText(asking)).toBeOnTheScreen();
});

test('an option that is quoted speaks for whoever has chosen it', async () => {
  const card = { id: 'q', prompt: 'Как ты?', options: ['Готов(а)', 'Устал(а)'] };
  // The first answer is that of `me`, the second that of the partner, as in the test of the
  // photos.
  const state = answeredByBoth(pairState(), card, 'Готов(а)', 'Устал(а)');
  const [question = chatMessage()] = state.messages;
  const replyTo = quoteMessage(state, question);
  const replied = by(state, 'me', { type: 'MESSAGE', message: chatMessage({ id: 'reply', replyTo }) });
  await mountScreen(<Dialogue />, { state: replied, reducedMotion: true });
  // The partner has chosen this option, so it takes the partner's ending, although the other
  // person is reading.
  expect(screen.getByRole('button', { name: 'Ответ на сообщение: Устал' })).toBeOnTheScreen();
});

test('a question speaks to whoever has answered it, also where the other one passes it on', async () => {
  const state = answeredByBoth(
    pairState(),
    { id: 'q', prompt: 'Кем ты хотел(а) стать?' },
    'Врачом',
    'Поваром',
  );
  // A copy made by `me`, with an id and a time of its own.
  const copy = forwardMessage(state, state.messages[0] ?? chatMessage(), 'me', 'copy', '12:00');
  const both = by(state, 'me', { type: 'MESSAGE', message: copy });
  await mountScreen(<Dialogue />, { state: both, reducedMotion: true });
  // Two of each: one in the original and one in the copy. The question's ending suits the partner,
  // whose answer is shown, and not the reader who has passed it on.
  expect(screen.getAllByText('Поваром')).toHaveLength(2);
  expect(screen.getAllByText('Кем ты хотел стать?')).toHaveLength(2);
});

test('a forwarded wish for a date names who has wished', async () => {
  const text = dateInterestText(catalogueMaterial('activity-21-5')?.title);
  // The reader's own message, but passed on from the partner, so the wish has to be told under the
  // partner's name.
  await mountDialogue({ text, from: 'me', forwardedFrom: { from: 'partner', time: '10:00' } });
  expect(screen.getByText('Олег хочет на это свидание')).toBeOnTheScreen();
});

test('a heart on the wish for a date shows below its card', async () => {
  const text = dateInterestText(catalogueMaterial('activity-21-5')?.title);
  await mountDialogue({ text, reactions: { me: ['❤️'] } });
  // The card is drawn in place of plain text, and the reaction has to be there as well, under the
  // name of whoever gave it.
  expect(screen.getByRole('button', { name: 'Ты: ❤️' })).toBeOnTheScreen();
});

test('a forwarded digest of wishes leads on as the event that it was', async () => {
  const wishDigest = { author: 'partner', day: dayStamp() } as const;
  const forwardedFrom = { from: 'system', time: '10:00' } as const;
  const message = chatMessage({ wishDigest, forwardedFrom, eventKind: 'wish' });
  const wished = by(pairState(), 'partner', { type: 'WISH_SAVE', wish: wish() });
  // The wish stays in the state, but its messages are replaced, so the forwarded digest is the
  // only one in the dialogue.
  await mountScreen(<Dialogue />, { state: { ...wished, messages: [message] }, reducedMotion: true });
  fireEvent.press(screen.getByText('Переслано · Событие'));
  // The route gets the event as coming from the system, which is the origin named in
  // `forwardedFrom`, together with the digest that tells whose wishes of which day to open.
  expect(routes.onOpenEvent).toHaveBeenCalledWith(expect.objectContaining({ from: 'system', wishDigest }));
});
