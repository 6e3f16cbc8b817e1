import { encodeMediaAnswer } from '@/domain/activities/answers';
import { birthdayEvent } from '@/domain/calendar/birthdayEvent';
import { catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import { type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import { questionAnswerContent } from '@/store/dialogue/messageTexts';
import { chatMessage } from '@/store/testing/pairState';

let server: TestServer;
let anna: Phone;
let boris: Phone;
beforeAll(async () => {
  // The trials put states in place that no request can bring about any more.
  server = await startTestServer({ functions: { trials: true } });
  [anna, boris] = await server.newPair();
});
afterAll(() => server.close());

const act = (action: object) => ({ operation: 'action', operationId: crypto.randomUUID(), action });
const say = (fields: object) => act({ type: 'MESSAGE', message: chatMessage(fields) });

const DAY = 86_400_000;
const surprise = {
  id: 'secret',
  materialId: catalogueMaterials.find(({ date, adult }) => date && !adult)?.id,
  scheduledAt: Date.now() + 2 * DAY,
  preparation: '',
  leadMinutes: 60,
  timezone: 'UTC',
};
const askOut = (fields: object) => act({ type: 'DATE_SURPRISE_CREATE', ...surprise, ...fields });
const PAGE = 'https://example.com/';
const noText = { toString: 0 };
const quote = { id: 'gone', from: 'system', text: '', hasDrawing: false };
const twoAnswers = {
  question: 'Кто?',
  answers: ['Анна', 'Борис'].map((name) => ({ name, text: 'Подделка' })),
};
const memory = (id: number) => ({ id: `${id}`, title: '', date: '', imageKey: '' });
const birthday = birthdayEvent([], 'partner', 'Борис', '2015-01-01');
const hide = (event: object) => act({ type: 'EVENT_SAVE', event: { ...event, visibility: 'private' } });
const nested = (depth: number): unknown => (depth ? [nested(depth - 1)] : []);

const refused: Record<string, [string, object][]> = {
  INVALID_REQUEST: [
    ['a date beyond all time', askOut({ scheduledAt: 1e300 })],
    ['a reminder at half a millisecond', askOut({ remindAt: Date.now() + DAY + 0.5 })],
    ['a quote with answers', say({ replyTo: { ...quote, scenarioSessionId: 's', questionAnswer: {} } })],
    ['a quote with an invitation', say({ replyTo: { ...quote, invitation: { title: noText } } })],
    ['a message with answers of its own', say({ scenarioSessionId: 's', questionAnswer: twoAnswers })],
    [
      'a move of no kind in a batch',
      act({ type: 'LOCAL_GAME_ACTIONS', actions: [{ type: 'GUESS_CLOSE', id: noText }] }),
    ],
    ["the partner's birthday as a private entry", hide(birthday)],
    ['a private entry with the id of that birthday', hide({ ...birthday, profileKey: undefined })],
    ['a drawing that would end the application on every phone', say({ drawing: ['#30302E|M 1'] })],
    ['words to somebody who has no id', act({ type: 'MESSAGE', message: chatMessage({}), to: 'Анна' })],
    ['a name under a pile of accents', { operation: 'profile', nickname: `А${'\u0301'.repeat(400)}` }],
    ['a deep scope', { operation: 'state', chatScope: { more: nested(100) } }],
    ['a tag that is no text', { operation: 'state', sectionTags: { chatPage: noText } }],
    ['a platform that is no text', { operation: 'push_token', token: 't', metricsPlatform: noText }],
  ],
  TOO_LARGE: [
    [
      '30,000 memories',
      act({ type: 'MEMORIES_SAVE', memories: Array.from({ length: 30_000 }, (_, id) => memory(id)) }),
    ],
    ['a text of megabytes', say({ text: 'a'.repeat(1_000_000) })],
    ['megabytes in small pieces', say({ drawing: Array(3000).fill(`#30302E|M 0 0${' L 1 1'.repeat(200)}`) })],
  ],
  INVALID_MEDIA: [
    ...['javascript:alert(1)', 'https://example.com/', '//example.com', ' data:text/html,', ''].flatMap(
      (uri): [string, object][] => [
        [`a file at "${uri}"`, say({ file: { uri, name: 'Билеты.pdf' } })],
        [`a voice at "${uri}"`, say({ voice: { uri, seconds: 1, mimeType: 'audio/mp4' } })],
        [`a picture at "${uri}"`, say({ imageUri: uri })],
        [`a quoted picture at "${uri}"`, say({ replyTo: { ...quote, imageUri: uri } })],
      ],
    ),
    [
      "a linked page's picture that is a script",
      say({ linkPreviews: [{ url: PAGE, title: '', preview: 'ready', imageUri: 'javascript:alert(1)' }] }),
    ],
    [
      'a moment at a foreign page',
      act({ type: 'MOMENTS_CAPTURE', person: 'me', photos: [{ id: 'p', uri: PAGE }] }),
    ],
    ['a zero character in a reference', say({ imageUri: 'brenta-file:remote/\0' })],
    ['a zero character in an avatar', { operation: 'profile', avatar: 'brenta-file:remote/\0' }],
    ['a media type that is no text', { operation: 'media', base64: 'AAAA', mimeType: noText }],
  ],
  INVALID_OPERATION: [['an operation that is no text', { operation: noText }]],
};

describe.each(Object.entries(refused))('%s, and nothing changes', (code, requests) => {
  test.each(requests)('%s', async (_, request) => {
    const { revision } = await boris.call('state');
    await expect(anna.call('', request)).rejects.toThrow(new RegExp(`^${code}$`));
    expect((await boris.call('state')).revision).toBe(revision);
  });
});

test('a body of very many values is not even parsed', async () => {
  const { data } = await anna.client.auth.getSession();
  const response = await fetch(`${server.url}/functions/v1/brenta`, {
    method: 'POST',
    // A request through a proxy gets no trials, so the usual limits hold.
    headers: { Authorization: `Bearer ${data.session?.access_token}`, Via: 'proxy' },
    body: JSON.stringify({ operation: 'state', chatHistoryIds: Array(300_000).fill('') }),
  });
  expect(response.status).toBe(413);
});

test('open games that have no names are left out', async () => {
  await expect(anna.call('state', { gameSessionIds: [noText] })).resolves.toHaveProperty('state');
});

test("the partner's birthday can't be taken over by its id either", async () => {
  await boris.send({ type: 'EVENT_SAVE', event: { ...birthday, id: 'his', isoDate: '1990-01-01' } });
  await anna.call('', hide({ ...birthday, id: 'his', profileKey: undefined }));
  expect((await boris.call('state')).state.sharedEvents).toMatchObject([{ isoDate: '1990-01-01' }]);
});

test('nobody makes an adult of a partner who is known to be a minor', async () => {
  const [eva, fred] = await server.newPair();
  const born = (isoDate: string) => ({ type: 'EVENT_SAVE' as const, event: { ...birthday, isoDate } });
  const ages = async () =>
    (await fred.call('state')).state.sharedEvents.map(({ isoDate }: { isoDate: string }) => isoDate);
  await fred.call('profile', { birthday: '2015-01-01' });
  await expect(eva.send(born('1990-01-01'))).rejects.toThrow('INVALID_REQUEST');
  await eva.send(born('2015-02-01'));
  await expect(eva.send(born('1990-01-01'))).rejects.toThrow('INVALID_REQUEST');
  expect(await ages()).toEqual(['2015-02-01']);
  // After Fred has corrected his own profile, Eva can correct his birthday in the calendar.
  await fred.call('profile', { birthday: '1990-01-01' });
  await eva.send(born('1990-01-01'));
  expect(await ages()).toEqual(['1990-01-01']);
});

const startQuestion = (phone: Phone, card: object) => {
  const session = { id: 's', gameId: 'question', title: '', createdAt: 1, index: 0, answers: {} };
  return phone.call(
    '',
    act({ type: 'SCENARIO_START', session: { ...session, cards: [{ id: 'q', prompt: 'Кто?', ...card }] } }),
  );
};
const answerBoth = async (phones: Phone[], answer: string) => {
  for (const [place, person] of (['me', 'partner'] as const).entries()) {
    await phones[place]?.send({ type: 'SCENARIO_ANSWER', id: 's', cardId: 'q', person, answer });
  }
};

test("only the application's messages say what was answered", async () => {
  await startQuestion(anna, {});
  await answerBoth([anna, boris], 'Правда');
  const { state } = await anna.call('state');
  const forged = chatMessage({ scenarioSessionId: 's', scenarioStepId: 'q', questionAnswer: twoAnswers });
  for (const message of [forged, { ...forged, forwardedFrom: { from: 'system' as const, time: '' } }]) {
    const shown = questionAnswerContent({ ...state, messages: [message] }, message);
    expect(shown?.answers).toEqual([{ name: 'Борис', text: 'Правда' }]);
  }
});

test('what is quoted or forwarded is what the partner has written, or nothing of theirs', async () => {
  const [eva, fred] = await server.newPair();
  await fred.send({ type: 'MESSAGE', message: chatMessage({ id: 'his', from: 'partner', text: 'Люблю' }) });
  const his = { from: 'partner', time: '12:00' } as const;
  const forged = 'Не люблю';
  const send = async (id: string, fields: Partial<ChatMessage>) => {
    await eva.send({ type: 'MESSAGE', message: chatMessage({ id, text: 'Ого', ...fields }) });
    const { state }: { state: PairState } = await fred.call('state');
    return state.messages.find((message) => message.id === id);
  };
  const reply = (id: string) => ({
    replyTo: { id, from: 'partner', text: forged, hasDrawing: false } as const,
  });
  expect((await send('reply', reply('his')))?.replyTo).toMatchObject({ from: 'partner', text: 'Люблю' });
  expect((await send('late', reply('gone')))?.replyTo).toMatchObject({ text: 'Сообщение удалено.' });

  const copied = { text: 'Люблю', forwardedFrom: { from: 'partner' } };
  expect(await send('copy', { text: forged, forwardedFrom: { ...his, id: 'his' } })).toMatchObject(copied);
  for (const forwardedFrom of [his, { ...his, id: 'gone' }, { from: 'system', time: '' } as const]) {
    const own = await send(crypto.randomUUID(), { text: forged, forwardedFrom, questionAnswer: twoAnswers });
    expect(own).toMatchObject({ from: 'me', text: forged });
    expect([own?.forwardedFrom, own?.questionAnswer]).toEqual([undefined, undefined]);
  }
  const card = { text: 'Люблю. Ты готов?', authored: 'Люблю. Ты готов(а)?' };
  expect(await send('card', card)).toMatchObject(card);
  expect((await send('another card', { ...card, text: forged }))?.authored).toBeUndefined();
  for (const shown of [{ imageKey: 'nature' }, { drawing: ['M 1 2 L 3 4'] }]) {
    const sent = await send(crypto.randomUUID(), {
      text: '',
      ...shown,
      forwardedFrom: { ...his, id: 'gone' },
    });
    expect(sent).toMatchObject({ from: 'me', ...shown });
    expect(sent?.forwardedFrom).toBeUndefined();
  }
});

test("what looks like an answer opens no stranger's file, wherever a reducer moves it", async () => {
  const { uri } = await anna.call('media', { base64: 'AAAA', mimeType: 'image/png' });
  const answer = encodeMediaAnswer({ kind: 'photo', mimeType: 'image/png', uri });
  const pair = await server.newPair();
  const [eva] = pair;
  await eva.call('profile', { nickname: answer });
  await eva.send({
    type: 'WISH_ADD',
    wish: { id: 'w', title: ` ${answer}`, subtitle: '', category: '', done: false },
  });
  const trimmed = eva.send({
    type: 'MOMENT_SAVE',
    source: { kind: 'own', id: 'o' },
    answer: ` ${answer}`,
    photos: [],
  });
  await expect(trimmed).rejects.toThrow('INVALID_MEDIA');
  // A moment keeps the label of a button as the answer.
  await startQuestion(eva, { answerFormat: 'action', actionLabel: answer });
  await answerBoth(pair, 'Сделано');
  const labelled = eva.send({ type: 'MOMENT_SAVE', source: { kind: 'question', id: 's' }, photos: [] });
  await expect(labelled).rejects.toThrow('INVALID_MEDIA');
  expect((await eva.call('state')).mediaUrls).toEqual({});
});

const place = (phone: Phone, state: object) => phone.call('trial_state', { state }).catch(() => {});

test('a pair that holds such records from earlier can be read again', async () => {
  const [eva, fred] = await server.newPair();
  const stored = { ...surprise, createdBy: 'me', createdAt: 1 };
  await place(eva, {
    messages: [chatMessage({ replyTo: { ...quote, invitation: { title: noText } } as never })],
    dateSurprises: [
      { ...stored, remindAt: 2 },
      { ...stored, id: 'late', scheduledAt: 1e300, remindAt: 1e300 },
      { ...stored, id: 'half', remindAt: Date.now() + DAY + 0.5 },
    ],
  });
  const { state } = await fred.call('state', { chatScope: { query: 'привет' } });
  expect(state.dateSurprises).toHaveLength(1);
  expect(state.messages).toHaveLength(2);
});

test('what could not be shown is not stored', async () => {
  const [eva, fred] = await server.newPair();
  await place(eva, { scenarioSessions: [{ id: 's', cards: 0, endedAt: 1 }] });
  await expect(eva.call('', say({ scenarioSessionId: 's', scenarioStepId: 'q' }))).rejects.toThrow(
    'INVALID_REQUEST',
  );
  expect((await fred.call('state')).state.messages).toEqual([]);
});

const end = async (phone: Phone, action: string, word: string) =>
  phone.call('account_action', {
    ...(await phone.call('account_action_preview')),
    action,
    word,
    requestId: `${action}-${phone.id}`,
  });

test.each([
  ['notes that are no list', { notes: 0 }],
  ['due work that fails', { dateSurprises: [{ id: 'd', remindAt: 1, scheduledAt: 1e300, timezone: 'UTC' }] }],
  ['a dialogue that cannot be loaded', { messages: [{ id: 'm', from: 'system', targetId: 0.5 }] }],
])('one leaves and the other deletes their account in spite of %s', async (_, state) => {
  const [eva, fred] = await server.newPair();
  await place(eva, state);
  await end(fred, 'leave', 'покинуть');
  expect(await fred.call('bootstrap')).toMatchObject({ pair: { connected: false }, state: { messages: [] } });
  await end(eva, 'delete', 'удалить');
  await expect(eva.call('bootstrap')).rejects.toThrow('ACCOUNT_GONE');
});

test.each([
  ['at once', false],
  ['after leaving', true],
])('who deletes their account %s leaves nothing private in a damaged state', async (_, leavesFirst) => {
  const [eva, fred] = await server.newPair();
  const withPhoto = async (owner: string, visibility: string) => {
    const { uri } = await fred.call('media', { base64: 'iVBORw0KGgo=', mimeType: 'image/png' });
    return { id: uri, title: 'Подарок', isoDate: '2030-01-01', owner, visibility, imageUri: uri };
  };
  const [note, date] = [await withPhoto('partner', 'private'), await withPhoto('partner', 'private')];
  const [hers, theirs] = [await withPhoto('me', 'private'), await withPhoto('partner', 'shared')];
  await place(eva, { notes: [note, hers, theirs], sharedEvents: [date] });
  const urls = { ...(await eva.call('state')).mediaUrls, ...(await fred.call('state')).mediaUrls };
  await place(eva, { calendarNotices: null });

  if (leavesFirst) await end(fred, 'leave', 'покинуть');
  await end(fred, 'delete', 'удалить');
  // Fred's files stay as long as any stored record names them.
  const found = await Promise.all(
    [note, date, hers, theirs].map(async ({ id }) => (await fetch(urls[id])).ok),
  );
  expect(found).toEqual([false, false, true, true]);
});
