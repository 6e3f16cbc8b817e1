import { addDays, dayStamp, withTimeZone } from '@/domain/base/localTime';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { Note } from '@/domain/records/notes';
import { mostUnread } from '@/server/functions/pairs/state/dialogue';
import { newest } from '@/server/functions/pairs/state/messageRows';
import { pairLimits } from '@/server/functions/pairs/state/pairSize';
import { areShown } from '@/server/functions/pairs/state/shownFiles';
import { live, type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';
import { noteBase } from '@/store/notes/mergeNotes';
import { chatMessage } from '@/store/testing/pairState';

jest.mock('@/server/functions/pairs/state/shownFiles', () => {
  const { areShown: look } = jest.requireActual('@/server/functions/pairs/state/shownFiles');
  return { areShown: jest.fn(look) };
});

let server: TestServer;
let anna: Phone;
let boris: Phone;
beforeAll(async () => {
  server = await startTestServer();
  [anna, boris] = await server.newPair();
});
afterAll(() => server.close());

const message = (fields: Partial<ChatMessage>): StoreAction => ({
  type: 'MESSAGE',
  message: chatMessage({ id: crypto.randomUUID(), ...fields }),
});

test('an action takes effect once, however often and however fast it comes', async () => {
  await anna.send(message({ id: 'pinned' }));
  const operationId = crypto.randomUUID();
  const answers = await Promise.all(
    Array.from({ length: 5 }, () => boris.send({ type: 'MESSAGE_PIN', id: 'pinned' }, operationId)),
  );
  expect(answers.map(({ state }) => state.chatPage.pinCount)).toEqual([1, 1, 1, 1, 1]);
  // The same id of another person is another operation.
  expect((await anna.send({ type: 'MESSAGE_PIN', id: 'pinned' }, operationId)).state.chatPage.pinCount).toBe(
    0,
  );
  expect((await boris.send({ type: 'MESSAGE_PIN', id: 'pinned' }, operationId)).state.chatPage.pinCount).toBe(
    0,
  );
});

test('what changes nothing succeeds and is no news; what changes something is news to both', async () => {
  const { revision, stateTag: knownTag, sectionTags } = await anna.call('state');
  const late: StoreAction[] = [
    { type: 'INVITE_ACCEPT', id: 'gone' },
    { type: 'NOTIFICATIONS', enabled: false },
    { type: 'STORY_LIKE' },
  ];
  for (const action of late) expect((await boris.send(action)).revision).toBe(revision);
  expect(await anna.call('state', { sectionTags, knownTag })).toMatchObject({ notModified: true, revision });

  await boris.send(message({ from: 'partner', text: 'Привет' }));
  const news = await anna.call('state', { sectionTags, knownTag });
  expect(news.revision).toBeGreaterThan(revision);
  expect(news.sections.messages.at(-1).text).toBe('Привет');
  expect(news.sections).not.toHaveProperty('notes');
  expect(Object.keys(news.sectionTags).sort()).toEqual(Object.keys(sectionTags).sort());
});

const refused: [string, object, string][] = [
  ['no action', {}, 'INVALID_REQUEST'],
  ['an action that only the phone knows', { action: { type: 'RESET' } }, 'INVALID_OPERATION'],
  ['another person', { action: { type: 'PERSON', person: 'partner' } }, 'INVALID_OPERATION'],
  ['no such type', { action: { type: 'toString' } }, 'INVALID_OPERATION'],
  ['no message', { action: { type: 'MESSAGE' } }, 'INVALID_REQUEST'],
  ['a message in the name of the partner', { action: message({ from: 'partner' }) }, 'INVALID_REQUEST'],
  ['a message of the application', { action: message({ from: 'system' }) }, 'INVALID_REQUEST'],
  ['a message that is pinned already', { action: message({ pinnedAt: 1 }) }, 'INVALID_REQUEST'],
  ['a photo that is still on the phone', { action: message({ imageUri: 'file:///a.jpg' }) }, 'INVALID_MEDIA'],
  ['a photo of strangers', { action: message({ imageUri: 'brenta-file:remote/a.jpg' }) }, 'INVALID_MEDIA'],
  [
    'an answer with a photo of strangers',
    {
      action: {
        type: 'SCENARIO_ANSWER',
        id: 's',
        cardId: 'c',
        person: 'me',
        answer: 'activity-media:{"kind":"photo","uri":"brenta-file:remote/a.jpg"}',
      },
    },
    'INVALID_MEDIA',
  ],
  ['another pair', { pairId: crypto.randomUUID(), action: message({}) }, 'PAIR_CHANGED'],
  ['a page of nonsense', { action: message({}), chatScope: { anchor: 5 } }, 'INVALID_REQUEST'],
  ['an id of nonsense', { operationId: '\0', action: message({}) }, 'INVALID_REQUEST'],
];

test.each(refused)('%s is refused with a code, and the server goes on', async (_, request, code) => {
  const { revision } = await anna.call('state');
  const operationId = crypto.randomUUID();
  await expect(anna.call('action', { operationId, ...request })).rejects.toThrow(new RegExp(`^${code}$`));
  expect((await anna.call('state')).revision).toBe(revision);
});

test('a file of strangers stays closed to whoever writes down its name', async () => {
  const eva = await server.newPhone('Ева');
  const { uri } = await anna.call('media', { base64: 'iVBORw0KGgo=', mimeType: 'image/png' });
  expect((await anna.send(message({ imageUri: uri }))).mediaUrls).toHaveProperty([uri]);
  const answer = `activity-media:${JSON.stringify({ kind: 'photo', mimeType: 'image/png', uri })}`;
  for (const text of [uri, answer]) expect((await eva.send(message({ text }))).mediaUrls).toEqual({});
  expect((await eva.call('profile', { nickname: uri })).mediaUrls).toEqual({});
  await expect(eva.send(message({ imageUri: uri }))).rejects.toThrow('INVALID_MEDIA');
});

test('files that nobody has uploaded are not looked for, and those of a partner who has left are found', async () => {
  const [eva, fred] = await server.newPair();
  const { uri } = await fred.call('media', { base64: 'iVBORw0KGgo=', mimeType: 'image/png' });
  await fred.send(message({ from: 'partner', imageUri: uri }));
  const { uri: unshown } = await fred.call('media', { base64: 'iVBORw0KGgo=', mimeType: 'image/png' });
  await fred.send(message({ from: 'partner', text: unshown }));
  await live(eva, fred);
  const plan = await fred.call('account_action_preview');
  await fred.call('account_action', { ...plan, action: 'leave', word: 'покинуть', requestId: 'leave' });
  await eva.send(message({ imageUri: uri }));
  await expect(eva.send(message({ imageUri: unshown }))).rejects.toThrow('INVALID_MEDIA');

  jest.mocked(areShown).mockClear();
  const document = Array.from({ length: 1000 }, (_, id) => {
    return { id: `${id}`, type: 'image', uri: `brenta-file:remote/${id}.jpg`, caption: '' } as const;
  });
  const note = { id: 'n', title: 'Лето', color: '', text: '', document };
  await expect(eva.send({ type: 'NOTE_SAVE', note })).rejects.toThrow('INVALID_MEDIA');
  expect(areShown).not.toHaveBeenCalled();
});

test('requests that are no requests get a 4xx with a code', async () => {
  const { data } = await anna.client.auth.getSession();
  const post = async (body: string, token = data.session?.access_token) => {
    const headers = { Authorization: `Bearer ${token}` };
    const response = await fetch(`${server.url}/functions/v1/brenta`, { method: 'POST', headers, body });
    return [response.status, (await response.json()).code];
  };
  const nested = '['.repeat(100_000) + ']'.repeat(100_000);
  expect(await post('{')).toEqual([400, 'INVALID_REQUEST']);
  expect(await post('null')).toEqual([400, 'INVALID_REQUEST']);
  expect(await post('{"operation":"constructor"}')).toEqual([400, 'INVALID_OPERATION']);
  expect(
    await post(`{"operation":"action","operationId":"a","action":{"type":"MESSAGE","message":${nested}}}`),
  ).toEqual([400, 'INVALID_REQUEST']);
  expect(await post('{"operation":"state"}', 'a.b.c')).toEqual([401, 'UNAUTHORIZED']);
});

test('the day is that of the sender, and a clock that runs ahead is put right', async () => {
  const zones = ['Pacific/Kiritimati', 'Pacific/Pago_Pago'];
  for (const [index, timezone] of zones.entries()) {
    const phone = index ? anna : boris;
    await phone.call('profile', { timezone });
    const now = Date.now();
    const text = `Сегодня у меня ${timezone}`;
    const sent = message({ from: index ? 'me' : 'partner', text, createdAt: now + 3_600_000 });
    const { state } = await phone.send({ ...sent, now: now + 3_600_000 });
    expect(state.streaks[state.activePerson].day).toBe(withTimeZone(timezone, () => dayStamp()));
    expect(state.messages.at(-1).createdAt - now).toBeLessThan(30_000);
  }
});

test('a mood arrives from a phone whose clock is wrong, or which is abroad', async () => {
  for (const [days, mood] of [
    [2, 'Грустно'],
    [-2, 'Норм'],
  ] as const) {
    const day = addDays(dayStamp(), days);
    const { state } = await anna.send({ type: 'MOOD_SAVE', person: 'me', day, mood, now: Date.now() });
    expect(state.moods.me.value).toBe(mood);
  }
});

test('texts of any kind come back as they were sent', async () => {
  const text = 'Ноль \0, половина эмодзи \ud83d и "кавычки" \\';
  await anna.send(message({ id: 'odd \0\ud83d', text }));
  await boris.call('profile', { nickname: 'Бо\0рис' });
  const { state, pair } = await anna.call('state');
  expect(state.messages.at(-1)).toMatchObject({ id: 'odd \0\ud83d', text });
  expect(pair.partner.nickname).toBe('Бо\0рис');
});

test('a message is stored and read under whatever id the phone has given it', async () => {
  for (const id of ['constructor', '__proto__']) {
    await anna.send(message({ id }));
    const { state } = await boris.send({ type: 'CHAT_READ', person: 'partner' });
    expect(Object.entries(state.chatRead.partner)).toContainEqual([id, 'legacy']);
    expect(Object.keys(state.chatRead.me)).not.toContain(id);
  }
});

test('a note in a message is copied from what the sender may read, never from what the message says', async () => {
  const note = (id: string, visibility: Note['visibility']): Note => ({
    id,
    title: `Заметка ${id}`,
    text: 'Тайна',
    color: '#F3D9C9',
    visibility,
  });
  await anna.send({ type: 'NOTE_SAVE', note: note('private', 'private') });
  await anna.send({ type: 'NOTE_SAVE', note: note('shared', 'shared') });
  const share = async (sourceId: string) => {
    const { state } = await boris.send(
      message({ from: 'partner', sharedNote: { sourceId, title: 'Подделка', nodes: [] } }),
    );
    return state.messages.at(-1).sharedNote;
  };
  expect(await share('shared')).toMatchObject({
    title: 'Заметка shared',
    nodes: [{ runs: [{ text: 'Тайна' }] }],
  });
  await anna.send({ type: 'NOTE_SAVE', note: { ...note('titled', 'shared'), text: '', document: [] } });
  expect(await share('titled')).toMatchObject({ title: 'Заметка titled', nodes: [] });
  // The same answer as for one that was deleted before the message came.
  for (const id of ['private', 'deleted']) await expect(share(id)).rejects.toThrow('MEDIA_UNAVAILABLE');
  const sharedWish = { sourceId: 'deleted' };
  await expect(anna.send(message({ sharedWish }))).rejects.toThrow('MEDIA_UNAVAILABLE');
});

test('nobody hides a note of the partner, also not by saving another one that leads to it', async () => {
  const note = (id: string, owner: string): Note => ({
    id,
    title: owner,
    text: '',
    color: '',
    document: [{ id: 'a', type: 'paragraph', runs: [{ text: owner }] }],
  });
  await boris.send({ type: 'NOTE_SAVE', note: note('root', 'Борис') });
  const { state } = await anna.send({ type: 'NOTE_SAVE', note: note('root~1', 'Анна') });
  const hers = state.notes.find(({ id }: Note) => id === 'root~1');
  const hidden = { ...hers, visibility: 'private' };
  for (const id of ['root~1', 'root']) {
    const save = { type: 'NOTE_SAVE', note: { ...hidden, id }, base: noteBase(hers) } as const;
    await expect(boris.send(save)).rejects.toThrow('INVALID_REQUEST');
  }
});

test('the name of a file reads as it is', async () => {
  const { uri } = await anna.call('media', { base64: 'iVBORw0KGgo=', mimeType: 'text/plain' });
  const { state } = await anna.send(message({ file: { uri, name: 'photo\u202egpj.apk' } }));
  expect(state.messages.at(-1).file.name).toBe('photogpj.apk');
});

test('a reply without a signal quotes no name that a plan has got since it became a secret', async () => {
  const plan = (title: string, isoDate: string, visibility: 'shared' | 'private'): StoreAction => ({
    type: 'EVENT_SAVE',
    event: { id: 'cinema', title, date: '', isoDate, visibility },
  });
  await anna.send(plan('Кино', '2031-05-01', 'shared'));
  const moved = await anna.send(plan('Кино', '2031-05-02', 'shared'));
  const { id } = moved.state.messages.at(-1);
  await anna.send(plan('Сюрприз', '2031-05-02', 'private'));
  const replyTo = { id, from: 'system', text: 'Кино', hasDrawing: false } as const;
  await boris.send(message({ from: 'partner', text: 'Ура', replyTo }));
  expect((await boris.call('bootstrap')).state.messages.at(-1).text).toBe('Ура');
  expect(JSON.stringify(await boris.call('bootstrap'))).not.toContain('Сюрприз');
});

test('one record and a whole pair have a limit, below which they can always get smaller', async () => {
  const [anna] = await server.newPair();
  const save = (id: string, length: number) => {
    const lines = Array.from({ length: length / 1000 }, (_, line) => `${line} ${'я'.repeat(990)}`);
    const document = lines.map((text, line) => ({ id: `${line}`, type: 'paragraph', runs: [{ text }] }));
    const note = { id, title: id, text: '', color: '#F3D9C9', document };
    return anna.send({ type: 'NOTE_SAVE', note } as unknown as StoreAction);
  };
  await save('first', 40_000);
  const { state } = await anna.call('bootstrap');
  const size = JSON.stringify(state.notes).length;
  const usual = { ...pairLimits };
  try {
    Object.assign(pairLimits, { record: 1.5 * size, pair: 2.5 * size });
    await expect(save('long', 90_000)).rejects.toThrow('TOO_LARGE');
    await save('second', 40_000);
    await expect(save('third', 40_000)).rejects.toThrow('PAIR_FULL');
    await anna.send({ type: 'NOTE_DELETE', id: 'first' });
    await save('third', 40_000);
  } finally {
    Object.assign(pairLimits, usual);
  }
});

test('the calendar has a limit, below which it can always get smaller', async () => {
  const [anna] = await server.newPair();
  const plan = (id: string, length: number): StoreAction => ({
    type: 'EVENT_SAVE',
    event: { id, title: 'Врач', date: '', isoDate: '2031-05-01', note: 'а'.repeat(length) },
  });
  const usual = { ...pairLimits };
  try {
    await anna.send(plan('long', 20_000));
    pairLimits.lists = 10_000;
    await expect(anna.send(plan('short', 1))).rejects.toThrow('PAIR_FULL');
    await anna.send(plan('long', 15_000));
    await anna.send({ type: 'EVENT_DELETE', id: 'long' });
    await anna.send(plan('short', 1));
  } finally {
    Object.assign(pairLimits, usual);
  }
});

test('what somebody keeps to themselves takes no room from the other one', async () => {
  const [anna, boris] = await server.newPair();
  const plan = (id: string, fields: object): StoreAction => ({
    type: 'EVENT_SAVE',
    event: { id, title: 'Врач', date: '', isoDate: '2031-05-01', ...fields },
  });
  const note = (id: string, visibility: 'private' | 'shared'): StoreAction => ({
    type: 'NOTE_SAVE',
    note: { id, title: id, color: '', text: 'а'.repeat(9000), visibility },
  });
  const usual = { ...pairLimits };
  try {
    Object.assign(pairLimits, { lists: 10_000, pair: 30_000 });
    await anna.send(plan('long', { note: 'а'.repeat(9500), visibility: 'private' }));
    await expect(anna.send(plan('more', { note: 'а'.repeat(900) }))).rejects.toThrow('PAIR_FULL');
    await boris.send(plan('his', { note: 'а'.repeat(900) }));

    await anna.send(note('hers', 'private'));
    await expect(anna.send(note('more', 'private'))).rejects.toThrow('PAIR_FULL');
    const { state } = await boris.send(note('his', 'private'));
    expect(state.notes).toHaveLength(1);
  } finally {
    Object.assign(pairLimits, usual);
  }
});

test('a dialogue has a limit, and so has what is pinned in it', async () => {
  const [anna] = await server.newPair();
  const write = (id: string) =>
    anna.send({ type: 'MESSAGE', message: { id, from: 'me', text: 'я'.repeat(2000), time: '12:00' } });
  const pin = (id: string) => anna.send({ type: 'MESSAGE_PIN', id });
  const usual = { ...pairLimits };
  try {
    for (const id of ['first', 'second', 'third']) await write(id);
    pairLimits.kept = 5000;
    await pin('first');
    await pin('second');
    await expect(pin('third')).rejects.toThrow('PAIR_FULL');
    await write('fourth');
    await pin('second');
    await pin('third');

    Object.assign(pairLimits, { kept: usual.kept, dialogue: 9000 });
    await expect(write('fifth')).rejects.toThrow('DIALOGUE_FULL');
    await anna.send({ type: 'MESSAGE_DELETE', id: 'first' });
    await write('fifth');
    await expect(write('sixth')).rejects.toThrow('DIALOGUE_FULL');
    await anna.send({ type: 'CHAT_READ', person: 'me' });
  } finally {
    Object.assign(pairLimits, usual);
  }
});

test('who writes for years to somebody who reads nothing is not stopped, and only the newest counts as unread', async () => {
  const [anna, boris] = await server.newPair();
  const usual = { ...mostUnread };
  try {
    mostUnread.length = 5000;
    for (let place = 0; place < 8; place += 1) {
      const message = { id: `${place}`, from: 'me', text: 'я'.repeat(1000), time: '12:00' } as const;
      await anna.send({ type: 'MESSAGE', message });
    }
  } finally {
    Object.assign(mostUnread, usual);
  }
  const { state } = await boris.call('bootstrap');
  expect(state.messages).toHaveLength(8);
  expect(Object.keys(state.chatRead.partner)).toEqual(['0', '1', '2']);
  await boris.send({ type: 'CHAT_READ', person: 'partner' });
  expect(Object.keys((await boris.call('bootstrap')).state.chatRead.partner)).toHaveLength(8);
});

test('what shows a file of a partner who has left can be changed, however much there is beside it', async () => {
  const [eva, fred] = await server.newPair();
  const { uri } = await fred.call('media', { base64: 'iVBORw0KGgo=', mimeType: 'image/png' });
  const withPhoto = (title: string): StoreAction => ({
    type: 'NOTE_SAVE',
    note: { id: 'n', title, color: '', text: '', document: [{ id: 'i', type: 'image', uri, caption: '' }] },
  });
  await fred.send(withPhoto('Лето'));
  for (let id = 0; id < 4; id += 1) {
    await eva.send({
      type: 'NOTE_SAVE',
      note: { id: `${id}`, title: 'Длинная', color: '', text: 'а'.repeat(1500) },
    });
  }
  const plan = await fred.call('account_action_preview');
  await fred.call('account_action', { ...plan, action: 'leave', word: 'покинуть', requestId: 'leave' });

  const { state } = await eva.send(withPhoto('Наше лето'));
  expect(state.notes.find(({ id }: Note) => id === 'n').title).toBe('Наше лето');
});

test('an action without a time has one, however much has to be read for it', async () => {
  for (const text of ['Раз', 'Два', 'Три']) await anna.send(message({ text }));
  const usual = { ...newest };
  Object.assign(newest, { count: 1 });
  await server.restart();
  // The message of a mood gets an id that follows from the time, and the server looks whether there is one with that
  // id.
  let time = Date.now();
  const clock = jest.spyOn(Date, 'now').mockImplementation(() => (time += 1));
  const { state } = await anna.send({ type: 'MOOD_SAVE', person: 'me', day: dayStamp(), mood: 'Грустно' });
  expect(state.moods.me.value).toBe('Грустно');
  clock.mockRestore();
  Object.assign(newest, usual);
});
