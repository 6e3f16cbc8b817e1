/*
 * Plays two or three people against one shared set of server functions and sends actions out of
 * step with who is paired with whom. An action can carry the time it was made (`now`), the person
 * it was meant for (`to`) or a mark that it was made alone (`alone`). The tests fix these stamps
 * at one moment and often send the action later, after the clock has moved or a partner has left.
 * The outcome is read back from somebody's state or from a `STALE_ACTION` refusal. The functions
 * stay open between tests, so each test brings in its own people.
 */
import { catalogueMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import type { Note } from '@/domain/records/notes';
import { planningEdit } from '@/features/space/calendar/eventForm';
import { type Functions, openFunctions, type Person } from '@/server/testing/openFunctions';
import type { StoreAction } from '@/store/actions';
import { noteBase } from '@/store/notes/mergeNotes';
import { chatMessage } from '@/store/testing/pairState';

/** What somebody has done for one partner arrives late, or when that one has gone. */

const MINUTE = 60_000;
const DAY = 86_400_000;

let functions: Functions;
/**
 * Milliseconds by which the tests run ahead of the real clock. They add to it instead of waiting,
 * and `now` reads it anew on each call.
 */
let passed = 0;
const now = () => Date.now() + passed;
beforeAll(async () => {
  functions = await openFunctions();
  // The server has to share this clock: otherwise an action stamped after a step of `passed` would
  // lie in its future.
  functions.services.now = now;
});
beforeEach(() => {
  passed = 0;
});
afterAll(() => functions.close());

/**
 * The cast lets a test destructure two or three people without checks. With two names the third
 * place is undefined at run time, although its type says `Person`.
 */
const come = (...names: string[]) =>
  Promise.all(names.map(functions.come)) as Promise<unknown> as Promise<[Person, Person, Person]>;
/**
 * The order matters: the first one invites and the second accepts, so a first meeting can take
 * place in the host's own dialogue, where her earlier notes are.
 */
const meet = async (host: Person, guest: Person) =>
  guest.call('invite_accept', await host.call('invite_create'));
const note = (id: string): StoreAction => ({
  type: 'NOTE_SAVE',
  note: { id, title: id, text: '', color: '' },
});
/**
 * `from` is the slot of the speaker within the pair, not a person. The guests here speak as
 * 'partner', and a host or somebody alone as 'me'. The text doubles as the id, so a later action
 * can name the message by its text.
 */
const says = (text: string, from: 'me' | 'partner' = 'me'): StoreAction => ({
  type: 'MESSAGE',
  message: chatMessage({ id: text, from, text }),
});
/** A game on one phone. It is sent when the person leaves the application. */
const game = (more: Pick<StoreAction, 'now' | 'to' | 'alone'>): StoreAction => ({
  type: 'LOCAL_GAME_ACTIONS',
  actions: [{ type: 'TABLE_GAME_START', id: 'g', gameId: 'tic-tac-toe', mode: 'one-device', ...more }],
});
/**
 * The id is fixed, so a second save concerns the same event, whoever sends it. Title and date tell
 * the versions apart.
 */
const anniversary = (title: string, isoDate: string): StoreAction => ({
  type: 'EVENT_SAVE',
  event: {
    ...{ id: 'pair-date:anniversary', profileKey: 'anniversary', title, isoDate, date: '' },
    ...{ recurrence: 'yearly', kind: 'occasion' },
  },
});
/**
 * The one text goes into the revision and into all three answers, so a test can find it by
 * comparing the revision or by searching the whole state.
 */
const nuances = (text: string): StoreAction => ({
  type: 'MY_NUANCES_SAVE',
  person: 'me',
  revision: text,
  answers: [0, 1, 2].map(() => ({ choices: [], text })),
});

test.each([
  ['in time', 0],
  ['a day later', DAY],
])('a stranger’s first word doesn’t give him her diary: it arrives %s', async (_, delay) => {
  const [anna, gleb] = await come('Анна', 'Глеб');
  await anna.send(note('Дневник'));
  await meet(anna, gleb);
  passed += MINUTE;
  // Stamped before the delay is added. In the second case the word is made one minute after the
  // start and arrives at one minute plus a day.
  const word = { ...says('Кто здесь?', 'partner'), now: now(), to: anna.id };
  passed += delay;
  await gleb.send(word);
  await anna.act('leave');
  expect([(await anna.state()).notes.length, (await gleb.state()).notes.length]).toEqual([1, 0]);
});

test.each<[string, StoreAction]>([
  ['a note', note('Покупки')],
  ['a game on her phone', game({ alone: true })],
])('a stranger of whom her phone doesn’t know yet gets nothing by %s', async (_, made) => {
  const [anna, gleb] = await come('Анна', 'Глеб');
  await anna.send(note('Дневник'));
  await meet(anna, gleb);
  passed += MINUTE;
  await gleb.send(says('Кто здесь?', 'partner'));
  // The game already has its `alone` on the action inside the batch, so the batch is sent as it
  // is. The note takes its stamps on the outside. Either way her phone claims that she is alone,
  // though Gleb has joined and spoken.
  await anna.send('actions' in made ? made : { ...made, now: now(), alone: true });
  await anna.act('leave');
  expect((await gleb.state()).notes).toEqual([]);
});

test('a game on a stranger’s phone, sent two days later, doesn’t give him her diary', async () => {
  const [anna, gleb] = await come('Анна', 'Глеб');
  await anna.send(note('Дневник'));
  await meet(anna, gleb);
  passed += MINUTE;
  const played = game({ now: now(), to: anna.id });
  passed += 2 * DAY;
  await gleb.send(played);
  await anna.act('leave');
  expect((await gleb.state()).notes).toEqual([]);
});

test('a game that the two have played on her phone isn’t for the next one', async () => {
  const [anna, gleb] = await come('Анна', 'Глеб');
  await meet(anna, gleb);
  await gleb.act('leave');
  // Gleb has left before the game arrives, so an action addressed to him has no partner to match
  // and is refused as a whole.
  await expect(anna.send(game({ now: now(), to: gleb.id }))).rejects.toThrow('STALE_ACTION');
});

test('who was left plans a date from its card, and one planned beside a stranger is hers', async () => {
  const [anna, boris, gleb] = await come('Анна', 'Борис', 'Глеб');
  const plan = (id: string, to: string): StoreAction => ({
    type: 'EVENT_SAVE',
    event: { id, title: 'Пикник', date: '', isoDate: '2031-05-01', kind: 'plan' },
    edit: planningEdit,
    to,
  });
  await meet(anna, gleb);
  await gleb.act('leave');
  // Gleb has gone by now, yet unlike the game above, a plan addressed to him is accepted. The two
  // dates expected at the end are this one and the one sent after Boris has left.
  await anna.send(plan('beside a stranger', gleb.id));
  await meet(anna, boris);
  await anna.send(says('Да'));
  await boris.send(says('Нет', 'partner'));
  await boris.act('leave');
  await anna.send(plan('alone', boris.id));
  expect((await anna.state()).sharedEvents).toHaveLength(2);
});

test('an anniversary is hers once she has set it, though he had noted one first', async () => {
  const [anna, gleb] = await come('Анна', 'Глеб');
  await meet(anna, gleb);
  await gleb.send(anniversary('С Анной', '2026-12-01'));
  await gleb.act('leave');
  // Overwrites the date that Gleb had noted under the same id. His second visit then checks both
  // sides: she keeps 2020-08-17, and he takes no date along.
  await anna.send({ ...anniversary('Вместе', '2020-08-17'), alone: true });
  await meet(anna, gleb);
  await gleb.act('leave');
  const dates = await Promise.all([anna, gleb].map(async (who) => (await who.state()).togetherSince));
  expect(dates).toEqual(['2020-08-17', '']);
});

test('a diary that a guest deletes while she writes in it, in a tunnel, is there when he has gone', async () => {
  const [anna, gleb] = await come('Анна', 'Глеб');
  await anna.send(note('Дневник'));
  await meet(anna, gleb);
  // Her copy is read before Gleb deletes the note, so the edit below still has the old text as its
  // base when it arrives after the deletion.
  const [diary] = (await anna.state()).notes as [Note];
  const more: StoreAction = { type: 'NOTE_SAVE', note: { ...diary, text: 'Сегодня' }, base: noteBase(diary) };
  await gleb.send({ type: 'NOTE_DELETE', id: diary.id });
  await gleb.act('leave');
  await anna.send({ ...more, to: gleb.id });
  expect((await anna.state()).notes).toHaveLength(1);
});

test.each([
  ['«Мои тонкости»', nuances('С Глебом')],
  ['an anniversary', anniversary('С Глебом', '2026-12-16')],
])('what she has told him, and her phone sends late, isn’t for the next one: %s', async (_, action) => {
  // Each pass needs new people, since the one before ends with Anna and Vera still together.
  for (const comesAgain of [false, true]) {
    const [anna, gleb, vera] = await come('Анна', 'Глеб', 'Вера');
    await meet(anna, gleb);
    passed += MINUTE;
    // Made while the first meeting lasts, and sent after it has ended. When Gleb comes again, `to`
    // fits the partner once more, and only the time tells that the words belong to the earlier
    // visit.
    const said = { ...action, now: now(), to: gleb.id };
    await gleb.act('leave');
    passed += MINUTE;
    if (comesAgain) {
      await meet(anna, gleb);
      await anna.send(said);
      await gleb.act('leave');
    } else await expect(anna.send(said)).rejects.toThrow('STALE_ACTION');
    await meet(anna, vera);
    const isRead = JSON.stringify(await vera.state()).includes('С Глебом');
    // `comesAgain` stands on both sides merely so that a failure shows which pass it was.
    expect({ comesAgain, isRead }).toEqual({ comesAgain, isRead: false });
  }
});

test('what she has told of herself, and made in a tunnel, is hers however often he only looks in', async () => {
  const [anna, boris, gleb] = await come('Анна', 'Борис', 'Глеб');
  await meet(boris, anna);
  await anna.send(says('Пока', 'partner'));
  await boris.send(says('Пока'));
  await anna.act('leave');
  for (const visit of ['first', 'second']) {
    // Taken before Gleb joins, while the note is sent when he is already there. By its time it
    // belongs to her alone, so it must outlast his leaving.
    const inTunnel = now();
    passed += MINUTE;
    await meet(anna, gleb);
    await anna.send({ ...note(visit), now: inTunnel });
    await gleb.act('leave');
    passed += MINUTE;
    // Sent once, between the visits, so the check of the revision at the end proves that the
    // second visit hasn't taken it away.
    if (visit === 'first') await anna.send(nuances('Мои'));
  }
  const { notes, personalNuances } = await anna.state();
  // The later note comes first in the list.
  expect(notes.map(({ id }) => id)).toEqual(['second', 'first']);
  expect(personalNuances.me?.revision).toBe('Мои');
});

test('an anniversary that she has changed for him isn’t that of the next one', async () => {
  const [anna, gleb, boris] = await come('Анна', 'Глеб', 'Борис');
  await anna.send(anniversary('Вместе', '2020-08-17'));
  await meet(anna, gleb);
  passed += MINUTE;
  await anna.send({ ...anniversary('С Глебом', '2026-12-16'), to: gleb.id });
  await gleb.act('leave');
  await meet(anna, boris);
  // Rules out just the date meant for Gleb. Whether Boris sees the earlier one or none is left
  // open.
  expect((await boris.state()).togetherSince).not.toBe('2026-12-16');
});

const link = 'Смотри https://example.com/sofa';
test.each([false, true])(
  'what she has planned for him isn’t for the next one: his phone has loaded a preview meanwhile: %s',
  async (hasLoaded) => {
    const [anna, gleb, boris] = await come('Анна', 'Глеб', 'Борис');
    await anna.send(says(link));
    await meet(anna, gleb);
    passed += MINUTE;
    const secret: StoreAction = {
      type: 'DATE_SURPRISE_CREATE',
      id: 'secret',
      materialId: catalogueMaterials.find((each) => each.date && !materialAdult(each))?.id ?? '',
      preparation: 'Глебу: надень синюю рубашку',
      scheduledAt: now() + 2 * DAY,
      leadMinutes: 60,
      timezone: 'UTC',
      now: now(),
      to: gleb.id,
    };
    passed += MINUTE;
    const preview = { url: 'https://example.com/sofa', title: 'Диван', preview: 'ready' } as const;
    // The preview changes a message that Anna wrote before the two met, and reaches the server
    // between the making of the surprise and its arrival. The result has to be the same with and
    // without it.
    if (hasLoaded)
      await gleb.send({ type: 'MESSAGE_LINK_PREVIEW', id: link, person: 'partner', text: link, preview });
    await anna.send(secret);
    await gleb.act('leave');
    await meet(anna, boris);
    expect((await anna.state()).dateSurprises).toEqual([]);
  },
);

test('a moment of her own wish is saved though he has gone meanwhile', async () => {
  const [anna, gleb] = await come('Анна', 'Глеб');
  const wish = { id: 'sea', title: 'Море', subtitle: '', category: '', done: true };
  await anna.send({ type: 'WISH_SAVE', wish });
  await meet(anna, gleb);
  await gleb.act('leave');
  const source = { kind: 'wish', id: 'sea' } as const;
  // The send may be refused or not, as he has left. What counts is the state read afterwards,
  // which must hold the moment, because the wish was hers before they met.
  await anna
    .send({ type: 'MOMENT_SAVE', source, answer: 'Я на море', photos: [], to: gleb.id })
    .catch(() => {});
  expect((await anna.state()).savedMoments).toHaveLength(1);
});
