import { otherPerson } from '@/domain/pair/persons';
import type { SharedEvent } from '@/domain/records/calendar';
import type { PairState, Person } from '@/domain/records/pairState';
import { type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';
import { chatMessage } from '@/store/testing/pairState';

/** Anna writes to Boris for weeks, and he only reads. When he goes, she keeps all that she has said. */

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

const join = async (host: Phone, guest: Phone) =>
  guest.call('invite_accept', await host.call('invite_create'));

async function act(phone: Phone, action: 'leave' | 'delete') {
  const plan = await phone.call('account_action_preview');
  const word = action === 'leave' ? 'покинуть' : 'удалить';
  await phone.call('account_action', { ...plan, action, word, requestId: crypto.randomUUID() });
}

const people = async (...names: string[]) =>
  (await Promise.all(names.map((name) => server.newPhone(name)))) as [Phone, Phone, Phone];

const note = (phone: Phone, title: string) =>
  phone.send({ type: 'NOTE_SAVE', note: { id: title, title, text: title, color: '' } });

async function write(phone: Phone, text: string) {
  const { pair } = await phone.call('bootstrap');
  await phone.send({ type: 'MESSAGE', message: chatMessage({ id: text, from: pair.role, text }) });
}

const upload = async (phone: Phone, mimeType: string) =>
  (await phone.call('media', { base64: btoa(crypto.randomUUID()), mimeType })).uri as string;

const question = (id: string) => ({
  ...{ id, gameId: id, title: id, index: 0, answers: {}, activityKind: 'question' as const },
  ...{ cards: [{ id: 'card', prompt: `О чём ${id}?` }], createdAt: Date.now() },
});

/**
 * Says something in every way there is, and saves a moment.
 *
 * @param asked questions that the partner has asked, and that are answered here
 */
async function say(phone: Phone, asked: string[]) {
  const from: Person = (await phone.call('bootstrap')).pair.role;
  const drawing = ['M 1 2 L 3 4'];
  const voice = { uri: await upload(phone, 'audio/webm'), mimeType: 'audio/webm', seconds: 2 };
  const uri = await upload(phone, 'image/png');
  const said: StoreAction[] = [
    { type: 'MESSAGE', message: chatMessage({ id: 'photo', from, text: '', imageUri: uri }) },
    { type: 'VOICE_SEND', person: from, message: chatMessage({ id: 'voice', from, text: '', voice }) },
    { type: 'MESSAGE', message: chatMessage({ id: 'drawing', from, text: '', drawing }) },
    { type: 'SCENARIO_START', session: question('её вопрос') },
    ...['её вопрос', ...asked].map((id) => {
      return { type: 'SCENARIO_ANSWER', id, cardId: 'card', person: from, answer: `Ответ на ${id}` } as const;
    }),
    { type: 'MOMENT_SAVE', source: { kind: 'own', id: 'sea' }, answer: 'Море', photos: [{ id: 'sea', uri }] },
  ];
  for (const action of said) await phone.send(action);
}

/**
 * All that Anna has said, as this phone finds it.
 *
 * @param isHers whether it is her phone
 */
async function saidIn(phone: Phone, isHers: boolean) {
  const { pair, state }: { pair: { role: Person }; state: PairState } = await phone.call('bootstrap');
  const her = isHers ? pair.role : otherPerson(pair.role);
  const { messages, memories, savedMoments, scenarioSessions } = state;
  return {
    words: messages.filter(({ from }) => from === her).map(({ id }) => id),
    photos: memories.map(({ uri }) => uri),
    moments: savedMoments.map(({ answers }) => answers[her]),
    answers: scenarioSessions.flatMap(({ answers }) => answers.card?.[her] ?? []).sort(),
  };
}

test.each([
  ['she has invited him, and he leaves', 'leave', false],
  ['he has invited her, and leaves', 'leave', true],
  ['she has invited him, and he deletes his account', 'delete', false],
  ['he has invited her, and deletes his account', 'delete', true],
] as const)('%s', async (_, action, isGuest) => {
  const [anna, boris, vera] = await people('Анна', 'Борис', 'Вера');
  const asked = isGuest ? ['его вопрос'] : [];
  if (isGuest) await boris.send({ type: 'QUESTION_SEND', session: question('его вопрос') });
  // This she says to herself, before the two meet.
  await write(anna, 'Скорее бы');
  await note(boris, 'Его заметка');
  const his = await boris.call('bootstrap');
  await (isGuest ? join(boris, anna) : join(anna, boris));
  await write(anna, 'Доброе утро');
  await say(anna, asked);
  const before = await saidIn(anna, true);
  expect(before).toMatchObject({
    words: { length: 6 - asked.length },
    answers: { length: 1 + asked.length },
  });
  // By this, the sheet for leaving tells each of them who would go.
  for (const [phone, isHost] of [
    [anna, !isGuest],
    [boris, isGuest],
  ] as const)
    expect(await phone.call('account_action_preview')).toMatchObject({ isNew: false, isHost });
  await act(boris, action);
  // A guest goes back to her own dialogue, with the moment that she has kept. Her words wait where the two were.
  const [photo] = before.photos;
  const alone = isGuest ? { words: ['Скорее бы'], photos: [photo], moments: ['Море'], answers: [] } : before;
  expect(await saidIn(anna, true)).toEqual(alone);
  // The invitation tells her that her words wait for him, unless he has deleted his account.
  const { stays_behind: behind, may_return: mayReturn } = await anna.call('invite_create');
  expect([behind, mayReturn]).toEqual(
    isGuest ? [undefined, undefined] : ['talk', action === 'leave' || undefined],
  );

  // Vera is the next one. She gets what Anna has made for two, and nothing that was said to Boris.
  await join(vera, anna);
  expect(await saidIn(vera, false)).toEqual({ words: [], photos: [photo], moments: ['Море'], answers: [] });
  await act(anna, 'leave');
  expect(await saidIn(anna, true)).toEqual(alone);
  if (action === 'delete') return;

  const found = await boris.call('bootstrap');
  expect(found.state.notes).toMatchObject([{ title: 'Его заметка' }]);
  // A host reads what a guest has written, and a guest takes nothing of the host's along.
  if (!isGuest) expect(found.state.messages).toEqual(his.state.messages);
  await join(boris, anna);
  expect(await saidIn(anna, true)).toEqual(before);
  expect(await saidIn(boris, false)).toMatchObject({ ...before, answers: expect.anything() });
  expect((await boris.call('bootstrap')).state.notes).toHaveLength(1);
});

test('somebody with a long past goes on seeing that one, and what they have said to another one waits', async () => {
  const [anna, boris, gleb] = await people('Анна', 'Борис', 'Глеб');
  await join(anna, boris);
  await write(boris, 'Привет');
  await write(anna, 'И тебе');
  await act(boris, 'leave');
  for (const hosts of [true, false]) {
    await (hosts ? join(anna, gleb) : join(gleb, anna));
    await write(anna, `Ты где? ${hosts}`);
    await act(gleb, 'leave');
    expect((await saidIn(anna, true)).words).toEqual(['И тебе']);
  }
  await join(gleb, anna);
  expect((await saidIn(gleb, false)).words).toEqual(['Ты где? true', 'Ты где? false']);
});

test('what a guest has taken back stays taken back', async () => {
  const [anna, boris] = await people('Анна', 'Борис');
  await join(boris, anna);
  await anna.send({ type: 'INVITE', gameId: 'draw', title: 'Рисунок' });
  await anna.send({ type: 'MOOD', mood: 'Грустно' });
  await anna.send({ type: 'MOOD_REQUEST' });
  const said: PairState = (await anna.call('bootstrap')).state;
  expect(said.messages).toHaveLength(3);
  for (const { id } of said.messages) await anna.send({ type: 'MESSAGE_DELETE', id });
  // The question of this moment doesn't exist any more, so the server makes a moment of her own of it.
  const source = { kind: 'question', id: 'gone' } as const;
  await anna.send({ type: 'MOMENT_SAVE', source, answer: 'Море', photos: [] });
  const [moment] = ((await anna.call('bootstrap')).state as PairState).savedMoments;
  await anna.send({ type: 'MOMENT_DELETE', id: moment?.id ?? '' });
  await act(boris, 'leave');
  expect((await anna.call('bootstrap')).state).toMatchObject({ messages: [], savedMoments: [] });
});

test('what a guest writes of their own birthday holds at home', async () => {
  const [anna, boris] = await people('Анна', 'Борис');
  await anna.call('profile', { birthday: '1995-03-08' });
  await join(boris, anna);
  const { sharedEvents }: PairState = (await anna.call('bootstrap')).state;
  await anna.send({ type: 'EVENT_SAVE', event: { ...(sharedEvents[0] as SharedEvent), title: 'Мой день' } });
  await act(boris, 'leave');
  expect((await anna.call('bootstrap')).state.sharedEvents).toMatchObject([{ title: 'Мой день' }]);
});
