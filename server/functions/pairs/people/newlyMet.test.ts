/*
 * Plays meetings of two or three people through phones of one test server, and checks what
 * everybody finds in their pair before, during and after them. The usual path is to fill a pair
 * alone, take a snapshot, join, do something there, leave, and compare with a new snapshot. The
 * helpers at the top are those steps, and they hold no state of their own except the clock offset,
 * which all tests share. Who has acted, and when, decides the outcome: the cases differ in whether
 * nobody, one or both did something after they met.
 */
import { catalogueMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import { notificationVersion } from '@/domain/dialogue/dialogueEvents';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import { live, type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';
import { chatMessage } from '@/store/testing/pairState';

/**
 * Two who have only just met, maybe by a code that reached the wrong person. Whoever leaves before both have done
 * something loses nothing.
 */

let server: TestServer;
/**
 * Milliseconds by which the tests have moved the clock on. It is not set back between tests, so
 * later ones run at the time that earlier ones have reached. It only grows, so the server doesn't
 * see time go backwards.
 */
let passed = 0;
const now = () => Date.now() + passed;
beforeAll(async () => {
  // The server gets the function, not a time, so raising `passed` in the middle of a test takes
  // effect on its next reading of the clock.
  server = await startTestServer({ now });
});
afterAll(() => server.close());

/**
 * `Promise.all` keeps the order of the names, so the callers can take the phones apart by place.
 */
const people = (...names: string[]) => Promise.all(names.map((name) => server.newPhone(name)));

/**
 * The order of the arguments matters: the host invites and the guest accepts. The inner call is
 * finished first, and its whole answer is what the guest sends.
 */
async function join(host: Phone, guest: Phone) {
  await guest.call('invite_accept', await host.call('invite_create'));
}

/**
 * Leaves or deletes as the app does: the plan is read first and goes back with the confirming
 * word. The two calls follow each other directly, because a plan is refused once something in the
 * pair has changed what leaving would cost.
 */
async function act(phone: Phone, action: 'leave' | 'delete') {
  const plan = await phone.call('account_action_preview');
  const word = action === 'leave' ? 'покинуть' : 'удалить';
  await phone.call('account_action', { ...plan, action, word, requestId: crypto.randomUUID() });
}

/**
 * Asks for the role first, since the same person can be in another slot after a meeting. The text
 * is also the id of the message, so a test can delete it by its text, and has to use different
 * texts within one talk.
 */
async function write(phone: Phone, text: string, more: { to?: string; now?: number } = {}) {
  const { pair } = await phone.call('bootstrap');
  await phone.send({ type: 'MESSAGE', message: chatMessage({ id: text, from: pair.role, text }), ...more });
}

/**
 * Looked up in the catalogue instead of being written down, so it holds as long as there is one
 * material for a date that isn't for adults.
 */
const materialId = catalogueMaterials.find((each) => each.date && !materialAdult(each))?.id ?? '';

const wish = (name: string) => ({
  ...{ id: `wish ${name}`, title: name, subtitle: '', category: name, done: false },
  visibility: 'shared' as const,
});

/** Fills every page of «Наше» and says something, before there is a partner. */
async function settleIn(phone: Phone, name: string) {
  const about = { title: name, visibility: 'shared' } as const;
  // The second note has the title of the first but overrides the `visibility` from `about`. So
  // `found` shows the title twice to its owner, as in ['её', 'её'], and once to a partner, who
  // can't see the private one.
  const actions: StoreAction[] = [
    { type: 'NOTE_SAVE', note: { ...about, id: `note ${name}`, text: name, color: '' } },
    { type: 'NOTE_SAVE', note: { ...about, id: `own ${name}`, text: '', color: '', visibility: 'private' } },
    { type: 'WISH_SAVE', wish: wish(name) },
    { type: 'EVENT_SAVE', event: { ...about, id: `plan ${name}`, date: '', isoDate: '2031-05-01' } },
    { type: 'MOMENT_SAVE', source: { kind: 'own', id: name }, answer: name, photos: [] },
    // Everybody likes the same game, so two who meet have it once.
    { type: 'ACTIVITY_FAVORITE_TOGGLE', item: { kind: 'game', id: 'draw' } },
    { type: 'INVITE', gameId: 'draw', title: name },
  ];
  // One after another, so that the entries are in the same order in each run. `found` sorts only
  // the titles, and would notice a different order of the words or the favourites.
  for (const action of actions) await phone.send(action);
  await write(phone, `talk ${name}`);
}

/** All that a phone finds in its pair. */
async function found(phone: Phone) {
  const { pair, state }: { pair: { id: string; role: Person; connected: boolean }; state: PairState } =
    await phone.call('bootstrap');
  const titles = (list: { title?: string }[]) => list.map(({ title }) => title).sort();
  // The id and `connected` are part of the snapshot. So two equal snapshots also mean that the
  // person is back in the same pair, and alone there if they were alone before.
  return {
    id: pair.id,
    connected: pair.connected,
    words: state.messages.flatMap(({ from, text }) => (from === 'system' ? [] : text)),
    calls: state.messages.flatMap(({ invitation }) => invitation?.title ?? []),
    notes: titles(state.notes),
    wishes: titles(state.wishes),
    plans: titles(state.sharedEvents),
    moments: state.savedMoments.flatMap(({ answers }) => Object.values(answers)),
    favourites: state.favoriteActivities.map(({ id }) => id),
    categories: state.wishCategories[pair.role],
    points: state.activityPoints,
  };
}

// The number is the place in `pair` of the one who goes: 0 is Анна, who invited, and 1 is Гриша,
// who came.
test.each([
  ['she leaves', 'leave', 0],
  ['he leaves', 'leave', 1],
  ['she deletes her account', 'delete', 0],
  ['he deletes his account', 'delete', 1],
] as const)('a code that reached the wrong person costs nothing: %s', async (_, action, who) => {
  const pair = await people('Анна', 'Гриша');
  const [anna, grisha] = pair as [Phone, Phone];
  await settleIn(anna, 'её');
  await settleIn(grisha, 'его');
  // Compares less than `found` does: `connected`, `calls`, `categories` and `points` are left out.
  const things = async (phone: Phone) => {
    const { id, notes, wishes, plans, moments, favourites, words } = await found(phone);
    return { id, notes, wishes, plans, moments, favourites, words };
  };
  const before = await Promise.all([anna, grisha].map(things));
  await join(anna, grisha);
  await write(grisha, 'Кто здесь?');
  await act(pair[who] as Phone, action);

  // Somebody whose account is deleted can't be asked any more, so null stands in their place, and
  // the checks below pass over them.
  const [hers, his] = await Promise.all(
    [anna, grisha].map((phone, place) => (action === 'delete' && place === who ? null : things(phone))),
  );
  const { words = [] } = before[0] ?? {};
  // The message was written in her pair, so it stays there at the end of her talk. He goes home to
  // exactly what he had, without his own question.
  if (hers) expect(hers).toEqual({ ...before[0], words: [...words, 'Кто здесь?'] });
  if (his) expect(his).toEqual(before[1]);
  if (!hers || !his) return;
  // What he has said to her is there when the two meet again, though he invites now.
  await join(grisha, anna);
  expect((await found(grisha)).words).toContain('Кто здесь?');
});

test.each([false, true])(
  'when a stranger has only looked in, all is as it was before, also after a past with another: %s',
  async (hasPast) => {
    const [anna, grisha, vera] = (await people('Анна', 'Гриша', 'Вера')) as [Phone, Phone, Phone];
    if (hasPast) {
      await join(vera, anna);
      await live(vera, anna);
      await act(anna, 'leave');
    }
    await settleIn(anna, 'её');
    await settleIn(grisha, 'его');
    const before = await Promise.all([anna, grisha].map(found));
    await join(anna, grisha);
    // This is what his phone sends when it is only opened.
    await grisha.send({ type: 'RUBY_VISIT', utcOffsetMinutes: 180, now: now() });
    await grisha.send({ type: 'NOTIFICATIONS', enabled: true });
    const { pair, state } = await grisha.call('bootstrap');
    const { outsideUnread: through } = state.chatPage;
    const versions = Object.fromEntries(
      state.messages.map((each: ChatMessage) => [each.id, notificationVersion(each)]),
    );
    await grisha.send({ type: 'CHAT_READ', person: 'partner', versions, through });
    // Without a past he comes into the very pair that she has filled, so the ids are equal. After
    // her past with Вера the two meet in another pair, and `before[0]` has the id of the one that
    // waits for her.
    expect(pair.id === before[0]?.id).toBe(!hasPast);
    await act(grisha, 'leave');
    expect(await Promise.all([anna, grisha].map(found))).toEqual(before);
    // The setting that he has changed as a guest goes home with him, though `found` doesn't look
    // at it.
    expect((await grisha.call('bootstrap')).state.notificationsEnabled).toBe(true);
    // What she writes for whoever comes is there for the next one, and what she has written after a past isn't.
    await join(anna, vera);
    if (hasPast) return;
    expect((await found(vera)).words).toEqual(before[0]?.words);
    // What Гриша has marked as read there must not count as read by Вера, who comes into the same
    // talk.
    expect((await vera.call('bootstrap')).state.chatRead.partner).toEqual({});
  },
);

test('a guest who has stayed for more than a day stays where the two are', async () => {
  const [anna, boris] = (await people('Анна', 'Борис')) as [Phone, Phone];
  await join(anna, boris);
  await write(boris, 'Привет');
  const { isNew } = (await boris.call('bootstrap')).pair;
  // 25 hours are 90,000,000 ms, one hour more than a day. Only Борис writes in this test, so it is
  // the time, and not an answer from Анна, that makes him stay.
  passed += 25 * 3_600_000;
  for (const phone of [anna, boris]) await phone.client.auth.refreshSession();
  await write(boris, 'Ты здесь?');
  // The first value was read before the clock moved. Afterwards the mark is absent, not false.
  expect([isNew, (await boris.call('bootstrap')).pair.isNew]).toEqual([true, undefined]);
  await act(anna, 'leave');
  expect((await found(boris)).words).toEqual(['Привет', 'Ты здесь?']);
});

test.each([
  ['who invites', 0],
  ['who comes', 1],
])(
  'the dates that somebody has noted for whoever will come are there when a stranger has gone: %s',
  async (_, who) => {
    const pair = await people('Анна', 'Гриша');
    const [anna, grisha] = pair as [Phone, Phone];
    const event = { date: '', isoDate: '1991-05-01', recurrence: 'yearly', kind: 'occasion' } as const;
    const scheduledAt = now() + 86_400_000;
    // Both use the same event ids, such as `pair-date:anniversary`, so their dates collide when
    // they meet. The name in the title tells whose date is left afterwards.
    for (const [name, phone] of Object.entries({ anna, grisha })) {
      await phone.call('profile', { birthday: '1990-02-03' });
      for (const key of ['anniversary', 'birthday:me', 'birthday:partner'] as const) {
        const own = { id: `pair-date:${key}`, profileKey: key, title: `${key} ${name}` };
        await phone.send({ type: 'EVENT_SAVE', event: { ...event, ...own } });
      }
      const surprise = { id: `surprise ${name}`, preparation: '', leadMinutes: null, timezone: 'UTC' };
      await phone.send({ type: 'DATE_SURPRISE_CREATE', ...surprise, materialId, scheduledAt });
    }
    const noted = async (phone: Phone) => {
      const { sharedEvents, dateSurprises } = (await phone.call('bootstrap')).state as PairState;
      return [...sharedEvents.map(({ title }) => title), ...dateSurprises.map(({ id }) => id)].sort();
    };
    const before = await Promise.all(pair.map(noted));
    // Three events and one secret date for each. Without this check, two empty lists would pass
    // the comparison at the end as well.
    expect(before.map(({ length }) => length)).toEqual([4, 4]);
    await join(anna, grisha);
    await write(pair[who] as Phone, 'Кто здесь?');
    await act(grisha, 'leave');
    expect(await Promise.all(pair.map(noted))).toEqual(before);
  },
);

test('what she has done in a tunnel, before he came, makes no past with him', async () => {
  const [anna, grisha] = (await people('Анна', 'Гриша')) as [Phone, Phone];
  await settleIn(anna, 'её');
  const { id, notes } = await found(anna);
  const inTunnel = now();
  await join(anna, grisha);
  await write(grisha, 'Кто здесь?');
  const note = { id: 'tunnel', title: 'из тоннеля', text: '', color: '' };
  // It is sent after both have met and he has written, but carries the time from before. So it
  // counts as something she did alone, and hers is still a talk in which only he has done
  // something.
  await anna.send({ type: 'NOTE_SAVE', note, now: inTunnel });
  await act(anna, 'leave');
  expect(await found(anna)).toMatchObject({ id, notes: [...notes, 'из тоннеля'].sort() });
  expect((await found(grisha)).notes).toEqual([]);
});

test('what the guest has made in a tunnel, before they came, goes home with them', async () => {
  const [anna, grisha] = (await people('Анна', 'Гриша')) as [Phone, Phone];
  // `Date.now()` leaves out `passed`, so this time is not later than the server's clock at the
  // join, and more than a day earlier if the 25 hours have been added before.
  const inTunnel = Date.now();
  await join(anna, grisha);
  const note = { id: 'tunnel', title: 'из тоннеля', text: '', color: '' };
  await grisha.send({ type: 'NOTE_SAVE', note, now: inTunnel });
  await act(anna, 'leave');
  expect((await found(grisha)).notes).toEqual(['из тоннеля']);
});

test.each([
  ['to the other one', 0],
  ['home again', 1],
])('who has been reminded of a plan isn’t reminded once more when they go %s', async (_, met) => {
  const [anna, grisha] = (await people('Анна', 'Гриша')) as [Phone, Phone];
  const MINUTE = 60_000;
  // Date and time are read in UTC, 245 minutes ahead. On a clock three hours ahead of UTC that is
  // 65 minutes away, so a reminder 60 minutes before is due after 5 minutes, and 10 have passed at
  // the first tick.
  const [isoDate = '', time = ''] = new Date(now() + 245 * MINUTE).toISOString().split('T');
  const event = { id: 'plan', title: 'Врач', date: '', isoDate, time: time.slice(0, 5), reminder: true };
  await grisha.send({ type: 'EVENT_SAVE', event });
  await grisha.send({ type: 'CALENDAR_REMINDER', id: 'plan', enabled: true, leadMinutes: 60 });
  // The tick has to come before the reading, since it is what brings a due reminder into the talk.
  // The count covers the pair where he is now, so it is 0 after a move unless he is reminded
  // again.
  const reminders = async () => {
    await grisha.send({ type: 'CALENDAR_TICK', now: now() });
    const { messages } = (await grisha.call('bootstrap')).state as PairState;
    return messages.filter(({ scheduledEventId }) => scheduledEventId).length;
  };
  if (met) await join(anna, grisha);
  passed += 10 * MINUTE;
  expect(await reminders()).toBe(1);
  if (met) await act(grisha, 'leave');
  else await join(anna, grisha);
  // The reminder stays where it was, and there is no new one.
  expect(await reminders()).toBe(0);
});

test('what somebody has written to one who never answered is not for the next', async () => {
  const [anna, boris, grisha] = (await people('Анна', 'Борис', 'Гриша')) as [Phone, Phone, Phone];
  await settleIn(anna, 'её');
  await settleIn(grisha, 'его');
  const before = await Promise.all([anna, grisha].map(found));
  await join(anna, grisha);
  await write(anna, 'Гриша, милый!');
  await act(grisha, 'leave');
  const words = [...(before[0]?.words ?? []), 'Гриша, милый!'];
  expect((await found(anna)).words).toEqual(words);
  expect(await found(grisha)).toEqual(before[1]);

  await join(anna, boris);
  // Even `talk её`, from before she met Гриша, is kept from Борис, because she has since written
  // to somebody in that talk. Her shared things still come to him.
  expect(await found(boris)).toMatchObject({ words: [], notes: ['её'], wishes: ['её'] });
  await act(boris, 'leave');
  expect((await found(anna)).words).toEqual(words);
  await join(anna, grisha);
  expect((await found(grisha)).words).toEqual(words);
});

test('what arrives when he has gone is not for the next either', async () => {
  const [anna, boris, grisha] = (await people('Анна', 'Борис', 'Гриша')) as [Phone, Phone, Phone];
  await settleIn(anna, 'её');
  const meet = async () => {
    await join(anna, grisha);
    expect((await anna.call('bootstrap')).pair.companion).toBe(grisha.id);
    await act(grisha, 'leave');
  };
  await meet();
  await join(anna, boris);
  // `to` names the partner whom the phone had when she wrote. Борис is there now, so the message
  // is refused instead of reaching him.
  await expect(write(anna, 'Гриша, милый!', { to: grisha.id })).rejects.toThrow('STALE_ACTION');
  // What she does to her own things counts, whoever was her partner then.
  await anna.send({ type: 'NOTE_DELETE', id: 'note её', to: grisha.id });
  expect((await found(boris)).words).toEqual((await found(anna)).words);
  expect(await found(boris)).toMatchObject({
    words: expect.not.arrayContaining(['Гриша, милый!']),
    notes: [],
  });
  await act(boris, 'leave');

  await meet();
  // Refused also while she is alone. She has said nothing to Гриша in either meeting, unlike in
  // the next test, where a late message is accepted.
  await expect(write(anna, 'Гриша, милый!', { to: grisha.id })).rejects.toThrow('STALE_ACTION');
  await join(anna, boris);
  expect((await found(boris)).words).not.toContain('Гриша, милый!');
});

test('what was said to one arrives at home though there was another one since, and waits for the first', async () => {
  const [anna, boris, grisha] = (await people('Анна', 'Борис', 'Гриша')) as [Phone, Phone, Phone];
  for (const silent of [grisha, boris]) {
    await join(anna, silent);
    await write(anna, `Привет, ${silent === boris ? 'Борис' : 'Гриша'}!`);
    await act(silent, 'leave');
  }
  // She is at home, and Борис was the last one there. The address still puts the message with what
  // she said to Гриша, so it must not show up for Борис below.
  await write(anna, 'Гриша, милый!', { to: grisha.id });
  await join(anna, boris);
  expect((await found(boris)).words).toEqual(['Привет, Борис!']);
  await act(boris, 'leave');
  await join(anna, grisha);
  expect((await found(grisha)).words).toEqual(['Привет, Гриша!', 'Гриша, милый!']);
});

test('a secret date that she plans alone is for the next, also where somebody has gone without an answer', async () => {
  const [anna, boris, grisha] = (await people('Анна', 'Борис', 'Гриша')) as [Phone, Phone, Phone];
  await join(anna, grisha);
  await write(anna, 'Ты где?');
  await act(grisha, 'leave');
  // A day ahead, because secret dates whose time has passed without a notice are dropped when
  // somebody comes.
  const date = { materialId, preparation: 'Возьми носки', scheduledAt: now() + 86_400_000, timezone: 'UTC' };
  await anna.send({ type: 'DATE_SURPRISE_CREATE', id: 'date', ...date, leadMinutes: null });
  await join(anna, boris);
  expect(JSON.stringify((await boris.call('bootstrap')).state)).toContain('Возьми носки');
});

test('an invitation to one who never came is not for the next', async () => {
  const [anna, boris, grisha] = (await people('Анна', 'Борис', 'Гриша')) as [Phone, Phone, Phone];
  await join(anna, grisha);
  await anna.send({ type: 'INVITE', title: 'Ужин с Гришей', gameId: 'draw' });
  await act(grisha, 'leave');
  await join(anna, boris);
  // Searches the whole state as text, so the title may not turn up in any part of it, not only
  // among the messages.
  expect(JSON.stringify((await boris.call('bootstrap')).state)).not.toContain('Ужин с Гришей');
});

test('whoever has read that leaving costs nothing is asked again when the other one has answered meanwhile', async () => {
  const [anna, grisha] = (await people('Анна', 'Гриша')) as [Phone, Phone];
  await settleIn(anna, 'её');
  await join(grisha, anna);
  await write(anna, 'Борис?');
  // The plan is kept here instead of using `act`, which would read a fresh one and so miss the
  // answer that comes in between.
  const plan = await anna.call('account_action_preview');
  expect(plan).toMatchObject({ hasShared: false });
  await write(grisha, 'Нет, это Гриша');
  const requestId = crypto.randomUUID();
  const leaving = anna.call('account_action', { ...plan, action: 'leave', word: 'покинуть', requestId });
  await expect(leaving).rejects.toThrow('ACCOUNT_PLAN_CHANGED');
});

test('what both have answered about themselves alone opens when they meet, and closes when a stranger has gone', async () => {
  const [anna, grisha] = (await people('Анна', 'Гриша')) as [Phone, Phone];
  for (const [phone, choice] of [
    [anna, 'hugs'],
    [grisha, 'humor'],
  ] as const) {
    const answers = [choice, 'advice', 'rest'].map((each) => ({ choices: [each], text: '' }));
    await phone.send({ type: 'MY_NUANCES_SAVE', person: 'me', revision: choice, answers });
  }
  const support = async (phone: Phone) => {
    const { messages, scenarioSessions }: PairState = (await phone.call('bootstrap')).state;
    const { answers = {}, endedAt } = scenarioSessions.find(({ id }) => id === 'my-nuances:support') ?? {};
    const card = messages.find(({ scenarioStepId }) => scenarioStepId === 'support');
    return { ...answers.support, isOpen: endedAt !== undefined, shows: card?.scenarioReveal };
  };
  const before = await support(anna);
  expect(before).toEqual({ me: 'Обнимешь', isOpen: false, shows: false });
  await join(anna, grisha);
  // The answers go by slot and not by who is looking: `me` is Анна also on the phone of Гриша.
  const both = { me: 'Обнимешь', partner: 'Рассмешишь', isOpen: true, shows: true };
  expect(await support(grisha)).toEqual(both);
  await write(anna, 'Кто здесь?');
  await act(grisha, 'leave');
  expect(await support(anna)).toEqual(before);
  expect(JSON.stringify((await anna.call('bootstrap')).state)).not.toContain('Рассмешишь');
});

test('once both have done something it is their past, and a stranger costs no past either', async () => {
  const [anna, boris, grisha] = (await people('Анна', 'Борис', 'Гриша')) as [Phone, Phone, Phone];
  await settleIn(anna, 'её');
  await join(anna, boris);
  await write(boris, 'Привет');
  await write(anna, 'И тебе');
  await live(anna, boris);
  await act(boris, 'leave');
  const past = await found(anna);
  expect(past.words).toContain('Привет');
  // Both notes are her own, the shared and the private one with the same title.
  expect(past.notes).toEqual(['её', 'её']);
  expect((await found(boris)).words).toEqual([]);

  // Anna meets Grisha, and her past with Boris waits for her.
  await settleIn(grisha, 'его');
  const before = await found(grisha);
  await join(anna, grisha);
  await write(anna, 'Кто ты?');
  // This time the one who invited goes, and she returns to her past with Борис rather than to an
  // empty pair.
  await act(anna, 'leave');
  expect(await found(anna)).toEqual(past);
  expect(await found(grisha)).toEqual(before);
  await join(boris, anna);
  expect((await found(boris)).words).toEqual(past.words);
});

test('whoever only tidies up has done nothing: the two still part as if they had never met', async () => {
  const [anna, boris, vera] = await people('Анна', 'Борис', 'Вера');
  if (!anna || !boris || !vera) throw new Error();
  await write(anna, 'Себе');
  for (const text of ['Лишнее', 'Чужое']) await write(anna, text);
  await settleIn(boris, 'Борис');
  await boris.send({ type: 'MEMORY_ADD', memory: { id: 'sea', title: 'Море', date: '', imageKey: 'city' } });
  await join(anna, boris);
  // Each deletes something after they have met, and he even one of her messages. If that counted
  // as doing something, the two would have a past, and Вера wouldn't find what Анна wrote before.
  await anna.send({ type: 'MESSAGE_DELETE', id: 'Лишнее' });
  await boris.send({ type: 'MESSAGE_DELETE', id: 'Чужое' });
  await boris.send({ type: 'MEMORY_DELETE', id: 'sea' });
  await act(boris, 'leave');
  expect(await found(boris)).toMatchObject({ notes: ['Борис', 'Борис'], wishes: ['Борис'] });
  await join(anna, vera);
  expect((await found(vera)).words).toEqual(['Себе']);
});
