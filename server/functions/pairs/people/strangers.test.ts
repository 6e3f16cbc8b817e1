/*
 * Takes people through invitations and partings on the server, and checks what the next guest, or
 * the one who is left, finds afterwards. `come` makes the people, `meet` lets a guest accept a
 * host's code, and `act('leave')` parts them again. The host has the slot `me` and a guest the
 * slot `partner`, whoever asks for the state, so a guest's own settings are read under `partner`.
 * `shortOfRoom` changes limits in imported objects, and `afterEach` puts them back for the next
 * test.
 */
import { adultContentAge } from '@/domain/pair/adultContent';
import type { PairState } from '@/domain/records/pairState';
import { longField } from '@/server/functions/pairs/state/longFields';
import { pairLimits } from '@/server/functions/pairs/state/pairSize';
import { type Functions, openFunctions, type Person } from '@/server/testing/openFunctions';
import { live } from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';
import { unreadMessages } from '@/store/dialogue/readMarks';
import { chatMessage } from '@/store/testing/pairState';

/** Somebody has come by a wrong code and gone again. What is left of them, and what of the host's? */

let functions: Functions;
beforeAll(async () => {
  functions = await openFunctions();
});
afterAll(() => functions.close());

const usual = { ...pairLimits, from: longField.from };
afterEach(() => {
  // `from` belongs to `longField`. It is split off here, since `Object.assign` would otherwise add
  // it to `pairLimits`. Both objects are changed in place, because the modules that import them
  // hold the same ones.
  const { from, ...limits } = usual;
  Object.assign(pairLimits, limits);
  longField.from = from;
});

/**
 * The cast promises three people however many names are given. With two names, the third is
 * undefined when the test runs, and the compiler doesn't notice.
 */
const come = (...names: string[]) =>
  Promise.all(names.map(functions.come)) as Promise<unknown> as Promise<[Person, Person, Person]>;
const meet = async (host: Person, guest: Person) =>
  guest.call('invite_accept', await host.call('invite_create'));
const note = (id: string, text = ''): StoreAction => ({
  type: 'NOTE_SAVE',
  note: { id, title: id, text, color: '' },
});
/**
 * The text is also the id, so a test can refer to a message by its text, as the link preview below
 * does with `link`. Two messages with the same text would share an id. `more` goes into the
 * action, not into the message.
 */
const says = (text: string, more: object = {}): StoreAction => ({
  type: 'MESSAGE',
  message: chatMessage({ id: text, from: 'me', text }),
  ...more,
});
const words = ({ messages }: PairState) => messages.map(({ text }) => text);

/**
 * A row holds its name, what the first guest does, where to look, and what the second guest has to
 * find there: the value as if nobody had come before him. For `CHAT_READ` that is 1, since the one
 * message that Anna has written is still unread for him.
 */
const settings: [string, StoreAction, (state: PairState) => unknown, unknown][] = [
  ['what he has read', { type: 'CHAT_READ', person: 'partner' }, (state) => unreadMessages(state).length, 1],
  [
    'that he wants no reminders',
    { type: 'CALENDAR_REMINDERS', enabled: false },
    ({ calendarRemindersEnabled }) => calendarRemindersEnabled.partner,
    true,
  ],
  [
    'when he wants to be reminded of her plan',
    { type: 'CALENDAR_REMINDER', id: 'plan', enabled: true, leadMinutes: 60 },
    ({ calendarPreferences }) => calendarPreferences.partner,
    {},
  ],
  [
    'what he has dismissed',
    { type: 'SUGGESTION_DISMISS', key: 'daily-task:2031-05-01' },
    ({ dismissedSuggestions }) => dismissedSuggestions.partner,
    [],
  ],
];
test.each(settings)(
  'the next partner doesn’t get from a stranger who has only looked in: %s',
  async (_, action, look, own) => {
    const [anna, grisha, boris] = await come('Анна', 'Гриша', 'Борис');
    const plan = { id: 'plan', title: 'Концерт', date: '', isoDate: '2036-05-01' };
    await anna.send({ type: 'EVENT_SAVE', event: plan });
    await anna.send(says('Скорее бы ты пришёл'));
    await meet(anna, grisha);
    await grisha.send(action);
    await grisha.act('leave');
    await meet(anna, boris);
    expect(look(await boris.state())).toEqual(own);
  },
);

const link = 'Смотри https://example.com/sofa';
const preview = { url: 'https://example.com/sofa', title: 'Диван', preview: 'ready' } as const;
test.each([
  // His phone sends this when it shows a message with a link that no phone has shown before.
  [
    'his phone loads the preview of a link',
    1,
    { type: 'MESSAGE_LINK_PREVIEW', id: link, person: 'partner', text: link, preview },
  ],
  // She has written this before he came.
  ['her words arrive from a tunnel', 0, says('Жду', { now: Date.now() - 60_000 })],
] as [string, 0 | 1, StoreAction][])(
  'a stranger who has said nothing doesn’t cost her what she has written for whoever comes: %s',
  async (_, who, action) => {
    const [anna, grisha, boris] = await come('Анна', 'Гриша', 'Борис');
    await anna.send(says(link));
    // `words.ts` leaves invitation cards out of what it copies into another pair. So the card that
    // is looked for below tells whether Anna still has the dialogue in which she wrote, rather
    // than a copy of her words.
    await anna.send({ type: 'INVITE', gameId: 'draw', title: 'Рисунок' });
    await meet(anna, grisha);
    await ([anna, grisha][who] as Person).send(action);
    await grisha.act('leave');
    const { pair, state } = await anna.call('bootstrap');
    expect(state.messages.some(({ invitation }: { invitation?: object }) => invitation)).toBe(true);
    expect(pair.companion).toBeUndefined();
    await meet(anna, boris);
    expect(words(await boris.state())).toContain(link);
  },
);

/** Wishes, which go along, and questions, which stay: each some 26,000 characters. */
async function fill(person: Person) {
  // By the count above, one call writes some 52,000 characters, while `shortOfRoom` sets
  // `pairLimits.pair` to 60,000. A second copy of the wishes would add 26,000 and make it 78,000.
  for (let count = 0; count < 25; count += 1) {
    const own = { id: `w${count}`, title: 'ж'.repeat(800), subtitle: '', category: '', done: false };
    await person.send({ type: 'WISH_SAVE', wish: own });
    const cards = [{ id: 'card', prompt: 'О'.repeat(800) }];
    const id = `q${count}`;
    const session = { id, gameId: id, title: id, index: 0, answers: {}, cards, createdAt: Date.now() };
    await person.send({ type: 'SCENARIO_START', session: { ...session, activityKind: 'question' } });
  }
}
const shortOfRoom = () => {
  longField.from = 500;
  pairLimits.pair = 60_000;
};

test('a host who comes home from a pair that is undone loses nothing for lack of room', async () => {
  shortOfRoom();
  const [anna, vera, grisha] = await come('Анна', 'Вера', 'Гриша');
  // Anna is Vera's guest here. She writes her wishes after she has left, so they belong to what
  // she has alone when Grisha joins her.
  await meet(vera, anna);
  await live(vera, anna);
  await anna.act('leave');
  await fill(anna);
  await meet(anna, grisha);
  expect((await anna.state()).wishes).toHaveLength(25);
  await grisha.act('leave');
  expect((await anna.state()).wishes).toHaveLength(25);
});

test('what a guest has brought goes home with him, and isn’t read by the next one', async () => {
  shortOfRoom();
  const [anna, grisha, boris] = await come('Анна', 'Гриша', 'Борис');
  await fill(grisha);
  await meet(anna, grisha);
  await grisha.act('leave');
  const his = (await grisha.state()).wishes.length;
  await meet(anna, boris);
  expect([his, (await boris.state()).wishes.length]).toEqual([25, 0]);
});

test('the birthday from a guest’s profile counts for more than what the host has guessed', async () => {
  const [anna, boris] = await come('Анна', 'Борис');
  const birthday = { id: 'b', title: 'Борис', date: '', recurrence: 'yearly', kind: 'occasion' } as const;
  await anna.send({
    type: 'EVENT_SAVE',
    event: { ...birthday, profileKey: 'birthday:partner', isoDate: '1991-02-03' },
  });
  // This makes Boris 14, while Anna's guess makes him an adult. A birthday on 1 January has come
  // on whatever day the test runs, so the age doesn't depend on the date.
  await boris.call('profile', { birthday: `${new Date().getFullYear() - 14}-01-01` });
  await meet(anna, boris);
  expect(adultContentAge(await boris.state(), 'partner')).toBe('minor');
});

test('what was said about his moment, and a change of his note, don’t reach the next one when he has gone', async () => {
  const [anna, grisha, boris] = await come('Анна', 'Гриша', 'Борис');
  await grisha.send(note('Гришин дневник', 'Тайна'));
  await grisha.send({ type: 'MOMENT_SAVE', source: { kind: 'own', id: 'm' }, answer: 'Море', photos: [] });
  await meet(anna, grisha);
  const { notes, savedMoments } = await anna.state();
  await grisha.act('leave');
  // Her phone sends these now. She has written them while he was there.
  const to = grisha.id;
  const [{ title, writtenAt } = { title: '' }] = notes;
  const changed = { ...(notes[0] as PairState['notes'][number]), text: 'Тайна!' };
  // `to` still names Grisha, though Boris is the next to come. `base` holds the title and the time
  // of the note that Anna's change started from.
  const sent: StoreAction[] = [
    { type: 'MOMENT_ANSWER', id: savedMoments[0]?.id ?? '', answer: 'Гриша, милый!', to },
    { type: 'NOTE_SAVE', note: changed, base: { title, writtenAt, lines: [] }, to },
  ];
  // It doesn't matter here whether the server refuses these actions, so errors are swallowed. What
  // counts is what Boris reads.
  for (const action of sent) await anna.send(action).catch(() => {});
  await meet(anna, boris);
  const { savedMoments: moments, notes: read } = await boris.state();
  expect([moments.map(({ answers }) => answers), read.map(({ text }) => text)]).toEqual([[], []]);
});

test('who wants no reminders from the calendar gets none in the next pair either', async () => {
  const [anna, boris] = await come('Анна', 'Борис');
  // Boris sends this while he is alone. The setting has to come along and be found under
  // `partner`, the slot that he gets as a guest.
  await boris.send({ type: 'CALENDAR_REMINDERS', enabled: false });
  await meet(anna, boris);
  expect((await boris.state()).calendarRemindersEnabled.partner).toBe(false);
});
