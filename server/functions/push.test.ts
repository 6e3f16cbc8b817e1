/*
 * Runs scenes between two partners against a running test server and checks which push notices
 * reach which phone token, with what text, channel, tag and limit in time. A test signs in a pair,
 * registers tokens, switches notices on, lets a phone act, and then reads the server's record of
 * notices over HTTP. The tests share one server and one record, so those that register tokens
 * build a phone's id into them and look up only their own. They also share `ahead`, the offset of
 * the server's clock, and a test sees whatever the one before has left in it.
 */
import type { Person } from '@/domain/base/common';
import { dayStamp, timeOnDay, withTimeZone } from '@/domain/base/localTime';
import { catalogueMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import { moodDayStamp } from '@/domain/moods/moodRules';
import { myNuancesQuestions } from '@/domain/questionnaire/questionnaire';
import type { ScenarioSession } from '@/domain/records/sessions';
import { eventually } from '@/server/testing/eventually';
import { type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import { chatMessage } from '@/store/testing/pairState';
import type { PushNotice } from './services';

let server: TestServer;
let ahead = 0;
beforeAll(async () => {
  // The server calls `now` for the time, so a later change of `ahead` moves its clock without a
  // restart. `Date.now()` in the tests does not move with it, so they add `ahead` themselves where
  // the two must agree.
  server = await startTestServer({ functions: { trials: true }, now: () => Date.now() + ahead });
});
afterAll(() => server.close());

/**
 * The id is new each time, so the same words sent twice are two messages, and their notices have
 * different tags.
 */
const write = (phone: Phone, text: string, from: Person = 'me') =>
  phone.send({
    type: 'MESSAGE',
    message: { id: crypto.randomUUID(), from, text, time: '12:00' },
  });

/** What has been sent to a phone so far. */
async function noticesTo(token: string): Promise<PushNotice[]> {
  // The record holds the notices of the whole server, including those that earlier tests have
  // caused.
  const { notices } = await (await fetch(`${server.url}/__brenta/trials/record`)).json();
  return notices.filter((notice: PushNotice) => notice.token === token);
}

async function textsTo(token: string) {
  return (await noticesTo(token)).map(({ body }) => body);
}

/** Both want all notices, on a phone each. */
async function newPairWithNotices() {
  const pair = await server.newPair();
  for (const phone of pair) {
    // Tests rebuild this token from the id of the phone when they read the record, so its form
    // must stay the same here and there.
    await phone.call('push_token', { token: `phone-of-${phone.id}`, metricsPlatform: 'android' });
    await phone.send({ type: 'NOTIFICATIONS', enabled: true });
  }
  return pair;
}

test('the partner hears of what is new, as far as they want to, and a waiting answer stays hidden', async () => {
  const [anna, boris] = await server.newPair();
  const token = `phone-of-${boris.id}`;
  await boris.call('push_token', { token, metricsPlatform: 'android' });
  // Sent while Boris's switch is still off. That 'Привет' is the first text further down shows
  // that switching on does not make up for it.
  await write(anna, 'Уведомления ещё выключены');
  await boris.send({ type: 'NOTIFICATIONS', enabled: true });

  await write(anna, 'Привет');
  // Boris's own message: `concerns` takes the other person as its reader, so his phone stays
  // silent.
  await write(boris, 'Это я', 'partner');
  // Turns off plain messages only. The text after this is not told, while the question and its
  // answer still are.
  await boris.send({ type: 'REMINDER', id: 'pushMessages' });
  await write(anna, 'Сообщения выключены');
  // Has no `taskDay`, so `ofDailyTask` leaves its messages as they are, and the switch for tasks
  // has no say in them.
  const session: ScenarioSession = {
    id: 's',
    gameId: 'question',
    title: 'Вопрос',
    createdAt: Date.now(),
    index: 0,
    answers: {},
    cards: [{ id: 'q', prompt: 'Куда едем?' }],
  };
  await anna.send({ type: 'SCENARIO_START', session });
  await anna.send({ type: 'SCENARIO_ANSWER', id: 's', cardId: 'q', person: 'me', answer: 'На Байкал' });

  const texts = await textsTo(token);
  expect(texts[0]).toBe('Привет');
  expect((await noticesTo(token))[0]?.channel).toBe('couple');
  // `every` is true for an empty list, so the next check would prove nothing without this one.
  expect(texts.length).toBeGreaterThan(1);
  expect(texts.slice(1).every((text) => text.startsWith('Куда едем?'))).toBe(true);
  // Boris has not answered yet, so `projectQuestionMessage` has to take Anna's answer out before
  // the text of the notice is made.
  expect(texts.join()).not.toContain('Байкал');
  const notices = await noticesTo(token);
  expect(notices.at(-1)?.data).toMatchObject({ scenarioSessionId: 's', gameId: 'question' });

  // A tap is reported until it is taken, so an unknown one is taken as well.
  for (const deliveryId of [notices[0]?.data.deliveryId, crypto.randomUUID(), 'no id', undefined]) {
    // The first id is the one that `sendNotices` put into the data of a notice. The others are a
    // UUID that nobody gave out, a text that is no UUID, and a missing field.
    expect(await boris.call('push_open', { deliveryId })).toEqual({});
  }
});

test('the phone buzzes once for all photos of a moment, and once for a whole questionnaire', async () => {
  const [anna, boris] = await server.newPair();
  const token = `album-of-${boris.id}`;
  await boris.call('push_token', { token, metricsPlatform: 'android' });
  await boris.send({ type: 'NOTIFICATIONS', enabled: true });

  const { uri } = await anna.call('media', { base64: 'iVBORw0KGgo=', mimeType: 'image/png' });
  // Three ids for the same picture. Notices made together are compared by title and last line in
  // `toldOnce`, and only the first of equal ones is kept.
  const photos = ['a', 'b', 'c'].map((id) => ({ id, uri }));
  await anna.send({ type: 'MOMENT_SAVE', source: { kind: 'own', id: 'snow' }, answer: 'Снег', photos });
  expect(await textsTo(token)).toEqual(['Фото']);

  const answers = myNuancesQuestions.map(() => ({ choices: [], text: 'Чай' }));
  await anna.send({ type: 'MY_NUANCES_SAVE', person: 'me', revision: 'r', answers });
  // The first lines may hold different questions, but the last line is the same for all answers,
  // so one notice remains. `slice(1)` skips the one about the photos.
  expect((await textsTo(token)).slice(1)).toEqual([expect.stringContaining('ответ готов')]);
  const later = answers.map(() => ({ choices: [], text: 'Кофе' }));
  await anna.send({ type: 'MY_NUANCES_SAVE', person: 'me', revision: 's', answers: later });
  // The second notice is still the one of the first round: answering again under another revision
  // adds none.
  expect(await textsTo(token)).toHaveLength(2);
});

test('a notice says nothing of what is for adults to whoever has that switched off', async () => {
  const [anna, boris] = await server.newPair();
  const token = `quiet-${boris.id}`;
  await boris.call('push_token', { token, metricsPlatform: 'android' });
  await boris.send({ type: 'NOTIFICATIONS', enabled: true });
  await boris.send({ type: 'SPARK_ADULT', person: 'partner', choice: 'blocked' });
  const date = catalogueMaterials.find((material) => material.date && materialAdult(material));
  await anna.send({ type: 'INVITE', title: date?.title ?? '', dateId: date?.id ?? '' });
  // `textOf` gives up the whole text as soon as it contains `HIDDEN_SUBJECT`, so no part of the
  // invitation shows around the gap.
  expect(await textsTo(token)).toEqual(['В вашем диалоге есть новое.']);
});

test('of a game on one phone the other one hears only what is owed', async () => {
  const [anna, boris] = await server.newPair();
  const token = `beside-${boris.id}`;
  await boris.call('push_token', { token, metricsPlatform: 'android' });
  await boris.send({ type: 'NOTIFICATIONS', enabled: true });
  const mode = 'one-device';
  await anna.send({ type: 'TABLE_GAME_START', id: 't', gameId: 'tic-tac-toe', mode, wager: 'Чай' });
  // `entries()` numbers the moves with revisions 0 to 4. One side takes fields 0, 1 and 2, the
  // other 3 and 4, so the fifth move completes a row and decides who owes the wager.
  for (const [revision, index] of [0, 3, 1, 4, 2].entries())
    await anna.send({ type: 'TABLE_GAME_MOVE', id: 't', round: 0, revision, index });
  await anna.send({ type: 'GUESS_START', id: 'g', collectionId: 'guess-home', mode });
  await anna.send({ type: 'GUESS_CLOSE', id: 'g' });
  // `isPlayedOnOnePhone` drops the cards of both games. What is left is the wish that Boris has to
  // fulfil.
  expect(await textsTo(token)).toEqual(['Ты выполняешь желание\nЧай']);

  // The same collection on two phones does bring an invitation, so the silence before is due to
  // the mode.
  await anna.send({ type: 'GUESS_START', id: 'apart', collectionId: 'guess-home', mode: 'two-devices' });
  expect((await textsTo(token)).slice(1)).toEqual([expect.stringContaining('приглашает в «Кто из нас')]);
});

test('whoever waits in a game calls the partner, once', async () => {
  const [anna, boris] = await newPairWithNotices();
  await anna.send({ type: 'GUESS_START', id: 'g', collectionId: 'guess-home', mode: 'two-devices' });
  await boris.send({ type: 'GUESS_JOIN', id: 'g' });
  await anna.send({ type: 'GUESS_CHOOSE', id: 'g', index: 0, stage: 'self', option: 0 });
  await boris.send({ type: 'GUESS_CHOOSE', id: 'g', index: 0, stage: 'guess', option: 0 });
  await boris.send({ type: 'GUESS_NEXT', id: 'g', index: 0 });
  await anna.send({ type: 'TABLE_GAME_START', id: 't', gameId: 'tic-tac-toe', mode: 'two-devices' });
  await boris.send({ type: 'TABLE_GAME_JOIN', id: 't', accept: true });
  // Boris's joining was the first change to this game, so the first move has revision 1. On one
  // phone nobody joins, and moves start at 0.
  await anna.send({ type: 'TABLE_GAME_MOVE', id: 't', round: 0, revision: 1, index: 4 });
  const told = async ({ id }: Phone) =>
    (await noticesTo(`phone-of-${id}`)).map(({ title, body }) => `${title}: ${body}`);
  // Boris both guesses and goes on to the next question, yet Anna is called to her turn only once.
  expect(await told(anna)).toEqual([
    'Kerno · диалог: Партнёр присоединился к игре',
    'Kerno · диалог: Кто из нас · твой ход.',
    'Kerno · диалог: Партнёр присоединился к игре',
  ]);
  // The flag `s` lets the dot match line breaks too, since the text of an invitation may have
  // several lines.
  expect(await told(boris)).toEqual([
    expect.stringMatching(/^Kerno · приглашение: .*приглашает/s),
    'Kerno · диалог: Кто из нас · твой ход.',
    expect.stringMatching(/^Kerno · приглашение: .*приглашает/s),
    'Kerno · диалог: Крестики-нолики · твой ход.',
  ]);
});

test('what was over before it got here is silent', async () => {
  const [anna, boris] = await newPairWithNotices();
  const hour = 3_600_000;
  const now = Date.now() + ahead;
  // Further back than the limits that matter here: the end of the mood's day, ten minutes for a
  // timed game invitation, and one hour after a date has begun.
  const before = now - 30 * hour;
  const day = moodDayStamp(before);
  // The action carries the time at which it was made, but the server judges it by its own clock. A
  // mood that is no longer current gets `now` as its limit, and `noticesFor` drops whatever ends
  // at `now` or earlier.
  await anna.send({ type: 'MOOD_SAVE', person: 'me', day, mood: 'Всё бесит', now: before });
  const game = { gameId: 'tic-tac-toe', mode: 'two-devices' } as const;
  await anna.send({ type: 'TABLE_GAME_START', id: 'late', ...game, now: before });
  const materialId =
    catalogueMaterials.find((material) => material.date && !materialAdult(material))?.id ?? '';
  await anna.send({ type: 'DATE_SESSION_START', id: 'in the woods', materialId, now: before });
  const date = {
    type: 'DATE_SURPRISE_CREATE',
    materialId,
    preparation: 'Тёплые носки',
    leadMinutes: null,
    timezone: 'Europe/Moscow',
  } as const;
  // Began 29 hours ago, so its limit, one hour after the beginning, passed 28 hours ago.
  await anna.send({ ...date, id: 'past', scheduledAt: before + hour, now: before });
  const event = { id: 'cinema', title: 'Кино', date: '', isoDate: dayStamp(before), time: '19:00' };
  await anna.send({ type: 'EVENT_SAVE', event, now: before });
  // The deleted plan is only in the state before this action. `newsUntil` looks there as well, and
  // so finds that its time has passed.
  await anna.send({ type: 'EVENT_DELETE', id: 'cinema', now: before });
  // She was promised that it goes out, and both see that it came too late.
  const { messages } = (await boris.call('bootstrap')).state;
  expect(messages.map(({ id }: { id: string }) => id)).toContain('date-surprise:past');
  expect(await textsTo(`phone-of-${boris.id}`)).toEqual([]);

  // From here on Boris's clock differs from the one the date was planned by, so the invitation
  // also names the time by his own.
  await boris.call('profile', { timezone: 'Asia/Vladivostok' });
  await anna.send({ ...date, id: 'coming', scheduledAt: now + hour, now });
  // Both dates are called off, but only one is still news: the limit of the coming one is two
  // hours ahead, that of the past one has long gone by.
  await anna.send({ type: 'MESSAGE_DELETE', id: 'date-surprise:past', now: before });
  await anna.send({ type: 'MESSAGE_DELETE', id: 'date-surprise:coming', now });
  expect(await textsTo(`phone-of-${boris.id}`)).toEqual([
    expect.stringContaining('По твоим часам: '),
    expect.stringMatching(/: встреча «Тайное свидание .* в .*» отменена\.$/),
  ]);
});

test('what she has deleted since then is told to nobody, and what stays of it is there', async () => {
  const [anna, boris] = await newPairWithNotices();
  const now = Date.now() + ahead;
  const game = {
    type: 'TABLE_GAME_START',
    id: 'deleted',
    gameId: 'tic-tac-toe',
    mode: 'two-devices',
  } as const;
  const note = { id: 'sea', title: 'На море', text: 'Плед', color: '#403022', visibility: 'shared' } as const;
  const { uri } = await anna.call('media', { base64: 'iVBORw0KGgo=', mimeType: 'image/png' });
  // These are ids of messages, not of the things they show: the cards of the game and the note
  // have a prefix, while the photo's message has the id of the photo. `newsIn` leaves out new
  // messages whose id is listed.
  const deletedSince = ['table-game:deleted', 'shared-note:sea', 'photo'];
  await anna.send({
    type: 'MOMENTS_CAPTURE',
    person: 'me',
    photos: [{ id: 'photo', uri }],
    now,
    deletedSince,
  });
  await anna.send({ ...game, now, deletedSince });
  await anna.send({ type: 'NOTE_SAVE', note, now, deletedSince });
  await write(anna, 'Привет');
  // The deletions arrive last, after each notice would already have gone out. Only `deletedSince`
  // in the earlier actions can keep the phone silent.
  for (const id of deletedSince) await anna.send({ type: 'MESSAGE_DELETE', id });
  expect(await textsTo(`phone-of-${boris.id}`)).toEqual(['Привет']);
  const { notes, memories, messages } = (await boris.call('bootstrap')).state;
  // The note and the photo outlive their cards, and the only message left is 'Привет'.
  expect([notes.length, memories.length, messages.length]).toEqual([1, 1, 1]);
});

test('whoever is waited for in a game hears it, though the other one has deleted its card since', async () => {
  const [anna, boris] = await newPairWithNotices();
  await boris.send({ type: 'TABLE_GAME_START', id: 'met', gameId: 'tic-tac-toe', mode: 'two-devices' });
  const deletedSince = ['table-game:met'];
  // The card is already in the state before, so `newsIn` compares the revision of its event and
  // does not ask `deletedSince`, which counts only for new messages.
  await anna.send({ type: 'TABLE_GAME_JOIN', id: 'met', accept: true, deletedSince });
  await anna.send({ type: 'TABLE_GAME_MOVE', id: 'met', round: 0, revision: 1, index: 4, deletedSince });
  await anna.send({ type: 'MESSAGE_DELETE', id: 'table-game:met' });
  const told = ['Партнёр присоединился к игре', 'Крестики-нолики · твой ход.'];
  expect(await textsTo(`phone-of-${boris.id}`)).toEqual(told);
});

test('what has become of a plan or a date since takes the place of the notice before', async () => {
  const [anna, boris] = await newPairWithNotices();
  // A week ahead, so that the plan is not over and each change of it can still be news.
  const isoDate = dayStamp(Date.now() + ahead + 7 * 86_400_000);
  const event = { id: 'cinema', title: 'Кино', date: '', isoDate, visibility: 'shared' } as const;
  for (const time of ['19:00', '20:00', '21:00']) {
    await anna.send({ type: 'EVENT_SAVE', event: { ...event, time } });
  }
  const materialId = catalogueMaterials.find((each) => each.date && !materialAdult(each))?.id ?? '';
  await anna.send({ type: 'DATE_SESSION_START', id: 'short', materialId });
  await anna.send({ type: 'DATE_SESSION_FINISH', id: 'short' });
  // Equal words in two actions: `toldOnce` compares only notices that are made together, and each
  // message is its own tag, so neither hides the other.
  await write(anna, 'Привет');
  await write(anna, 'Привет');
  // Does what a phone does with tags: a later body replaces the earlier one under the same tag but
  // keeps its place. The three times of the plan thus end as 21:00.
  const shown = new Map((await noticesTo(`phone-of-${boris.id}`)).map(({ tag, body }) => [tag, body]));
  expect([...shown.values()]).toEqual([
    expect.stringContaining('21:00'),
    expect.stringContaining('Свидание состоялось'),
    'Привет',
    'Привет',
  ]);
});

test('a notice says how long it is news', async () => {
  const [anna, boris] = await newPairWithNotices();
  const now = Date.now() + ahead;
  await anna.send({ type: 'TABLE_GAME_START', id: 'now', gameId: 'tic-tac-toe', mode: 'two-devices', now });
  await write(anna, 'Привет');
  const until = (await noticesTo(`phone-of-${boris.id}`)).map((notice) => notice.until);
  // The invitation holds for ten minutes from the `now` that was sent with it. A plain message has
  // the limit `NEVER`, which `noticesFor` leaves out of the notice.
  expect(until).toEqual([now + 600_000, undefined]);
});

test('of a plan that was moved the partner hears until the day on which they still expect it', async () => {
  const [anna, boris] = await newPairWithNotices();
  const day = (days: number) => dayStamp(Date.now() + ahead + days * 86_400_000);
  const event = { id: 'cinema', title: 'Кино', date: '', visibility: 'shared' } as const;
  // The plan moves from the day after tomorrow to five days ago. By its new day alone it would be
  // over, but `newsUntil` takes the later end of the old and the new plan. Without an hour, the
  // old one ends when day 3 begins in the sender's time zone.
  for (const isoDate of [day(2), day(-5)])
    await anna.send({ type: 'EVENT_SAVE', event: { ...event, isoDate } });
  expect(await noticesTo(`phone-of-${boris.id}`)).toMatchObject([
    {
      body: expect.stringContaining('перенесён'),
      until: withTimeZone('Europe/Moscow', () => timeOnDay(day(3), '00:00')),
    },
  ]);
});

test('a photo whose message was deleted unsent is in the moments, and nobody is told of a message', async () => {
  const [anna, boris] = await newPairWithNotices();
  const { uri } = await anna.call('media', { base64: 'iVBORw0KGgo=', mimeType: 'image/png' });
  const message = chatMessage({ id: 'photo', text: '', imageUri: uri });
  // The message still has to be sent, since it brings the photo. The server keeps the picture
  // among the memories and puts nothing into the dialogue.
  await anna.send({ type: 'MESSAGE', message, deleted: true });
  await anna.send({ type: 'MESSAGE_DELETE', id: 'photo' });
  const { messages, memories } = (await boris.call('bootstrap')).state;
  expect([messages, memories]).toMatchObject([[], [{ uri }]]);
  expect(await textsTo(`phone-of-${boris.id}`)).toEqual([]);
});

test("the switch for tasks holds for the answers to the day's task", async () => {
  const [anna, boris] = await newPairWithNotices();
  // Turns off the notices of daily tasks and leaves the other kinds on.
  await boris.send({ type: 'REMINDER', id: 'pushRoutine' });
  const cards = [{ id: 'q', prompt: 'Куда едем?' }];
  const session = {
    gameId: 'question',
    title: 'Вопрос',
    createdAt: Date.now(),
    index: 0,
    answers: {},
    cards,
  };
  // Two sessions that differ only in id and `taskDay`. The second one shows that answers are still
  // told when they belong to no task.
  for (const [id, taskDay] of [
    ['task', moodDayStamp()],
    ['own', undefined],
  ] as const) {
    await anna.send({ type: 'SCENARIO_START', session: { ...session, id, taskDay } });
    await anna.send({ type: 'SCENARIO_ANSWER', id, cardId: 'q', person: 'me', answer: 'На Байкал' });
  }
  const targets = (await noticesTo(`phone-of-${boris.id}`)).map(({ data }) => data.scenarioSessionId);
  // A session may bring more than one notice, so only the different ids are compared.
  expect([...new Set(targets)]).toEqual(['own']);
});

test('an invitation that was waiting for its time reaches the one who is invited', async () => {
  const [anna, boris] = await newPairWithNotices();
  // Counts on `ahead` still being 0: with the server's clock already two minutes on, the
  // invitation would be due at once.
  const remindAt = Date.now() + 120_000;
  await anna.send({
    type: 'DATE_SURPRISE_CREATE',
    id: 'secret',
    materialId: catalogueMaterials.find((material) => material.date && !materialAdult(material))?.id ?? '',
    scheduledAt: remindAt + 3_600_000,
    remindAt,
    leadMinutes: 60,
    preparation: 'Тёплые носки',
    timezone: 'Europe/Moscow',
  });
  expect(await textsTo(`phone-of-${boris.id}`)).toEqual([]);
  // Time has passed since `remindAt` was worked out, so adding the same two minutes puts the
  // server's clock at or just after it.
  ahead = 120_000;
  // The first request after that time delivers the invitation, and the clock sends its notice.
  await boris.call('bootstrap');
  // This notice is not sent along with the answer to the request, so the test has to wait for it.
  // Until it comes, the joined text is empty.
  const texts = await eventually(async () => (await textsTo(`phone-of-${boris.id}`)).join());
  expect(texts).toContain('Тёплые носки');
  expect(await textsTo(`phone-of-${anna.id}`)).toEqual([]);
});

test('a phone gets the notices of whoever signed in on it last, and none after that', async () => {
  const [anna, boris] = await server.newPair();
  const [ofAnna, ofBoris] = await server.newPair();
  for (const phone of [boris, ofBoris]) await phone.send({ type: 'NOTIFICATIONS', enabled: true });
  const token = `shared-${anna.id}`;
  await boris.call('push_token', { token, metricsPlatform: 'android' });
  await write(anna, 'Борису');
  // `previousToken` ties the new token to the one that Boris had registered. From then on the old
  // one gets nothing, although Boris himself has not signed out.
  await ofBoris.call('push_token', {
    token: `${token}-new`,
    previousToken: token,
    metricsPlatform: 'android',
  });
  await write(anna, 'Уже не сюда');
  await write(ofAnna, 'Другому');
  // Ends only the session on this phone, and that is enough to stop its notices.
  await ofBoris.client.auth.signOut({ scope: 'local' });
  await write(ofAnna, 'Никому');
  expect([await textsTo(token), await textsTo(`${token}-new`)]).toEqual([['Борису'], ['Другому']]);
});

test('a message is told to the ten phones that somebody has used last', async () => {
  const [anna, boris] = await newPairWithNotices();
  // One after the other, not in parallel, because `updated_at` decides which phones are the
  // newest. With the one from `newPairWithNotices` Boris has 13, so that one and the first two
  // fall out of the ten.
  for (let phone = 1; phone <= 12; phone += 1)
    await boris.call('push_token', { token: `${phone}-of-${boris.id}`, metricsPlatform: 'android' });
  await write(anna, 'Привет');
  const told = (phone: number) => textsTo(`${phone}-of-${boris.id}`);
  const phones = await Promise.all(Array.from({ length: 12 }, (_, index) => told(index + 1)));
  expect(phones).toEqual([[], [], ...Array(10).fill(['Привет'])]);
});

test('reports and feedback are taken as they come, and refused when they are none', async () => {
  const anna = await server.newPhone('Анна');
  const report = { code: 'js_error', platform: 'android', fatal: true, release: '1.0', at: 1 };
  // A broken report must not hold up those behind it.
  expect(await anna.call('diagnostics', { events: [report, null, { code: 5 }] })).toEqual({});
  // A broken entry is passed over, but a list of 81 has the whole call refused.
  await expect(anna.call('diagnostics', { events: Array(81).fill(report) })).rejects.toThrow(
    'INVALID_REQUEST',
  );

  // Half of a surrogate pair and a NUL character, which PostgreSQL can't store in a text. The
  // feedback must be taken all the same.
  const feedback = { materialTitle: 'Вопрос', text: 'Половина смайлика \ud83d и \u0000' };
  expect(await anna.call('feedback', feedback)).toEqual({ ok: true });
  for (const text of ['', 'а'.repeat(2001), null]) {
    await expect(anna.call('feedback', { ...feedback, text })).rejects.toThrow('INVALID_REQUEST');
  }
});

test('a plan is over by the clock of the one who cancels it, wherever the partner lives', async () => {
  const day = 86_400_000;
  // Moscow is three hours ahead of UTC all year, so noon there is 09:00 UTC.
  const noonInMoscow = 9 * 3_600_000;
  // Moves the clock on to the next noon in Moscow, never back. At 15:00 UTC this gives (9 - 15 +
  // 24) % 24 = 18 hours, at 06:00 UTC 3 hours.
  ahead = (noonInMoscow - (Date.now() % day) + day) % day;
  const [anna, boris] = await newPairWithNotices();
  await boris.call('profile', { timezone: 'Asia/Vladivostok' });
  const event = { id: 'call', title: 'Созвон', date: '', visibility: 'shared' } as const;
  const isoDate = new Date(Date.now() + ahead).toISOString().slice(0, 10);
  // One hour ahead for Anna in Moscow. In Vladivostok it is already evening, so by Boris's clock
  // 13:00 would be over and the cancellation would go untold.
  await anna.send({ type: 'EVENT_SAVE', event: { ...event, isoDate, time: '13:00' } });
  await anna.send({ type: 'EVENT_DELETE', id: 'call' });
  ahead = 0;
  expect((await textsTo(`phone-of-${boris.id}`)).join()).toContain('Созвон');
});
