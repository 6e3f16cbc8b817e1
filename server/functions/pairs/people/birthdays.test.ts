/*
 * Plays short stories of people who meet, part and meet again, and checks what their calendars,
 * reminders and messages hold afterwards. A test gets people from `come`, joins two with `meet`,
 * lets them act through `noteBirthday`, `says` and `live`, and reads the outcome through `texts`,
 * `days` or the state itself. One set of functions serves the whole file, and its clock runs ahead
 * of the real one by `passed`.
 */
import { birthdayEvent } from '@/domain/calendar/birthdayEvent';
import { adultContentAge } from '@/domain/pair/adultContent';
import { type Functions, openFunctions, type Person } from '@/server/testing/openFunctions';
import { chatMessage } from '@/store/testing/pairState';

/**
 * In the calendar of two, each birthday stands once, as the person whose it is has noted it. Noting one isn't a word to
 * the partner.
 */

const MINUTE = 60_000;
let functions: Functions;
let passed = 0;
const now = () => Date.now() + passed;
beforeAll(async () => {
  functions = await openFunctions();
  // The function reads `passed` at each call, so `passed += MINUTE` in a test counts at once,
  // without opening the functions again.
  functions.services.now = now;
});
beforeEach(() => {
  passed = 0;
});
afterAll(() => functions.close());
const come = (...names: string[]) =>
  Promise.all(names.map(functions.come)) as Promise<unknown> as Promise<[Person, Person, Person, Person]>;
const meet = async (host: Person, guest: Person) =>
  guest.call('invite_accept', await host.call('invite_create'));
/**
 * The role is asked for anew because it changes with the pair: a host is "me", a guest "partner".
 * The text doubles as the message's id, so texts within one pair have to differ.
 */
const says = async (who: Person, text: string, more: object = {}) => {
  const { pair } = await who.call('bootstrap');
  await who.send({ type: 'MESSAGE', message: chatMessage({ id: text, from: pair.role, text }), ...more });
};
const live = async (a: Person, b: Person) => {
  await says(a, crypto.randomUUID());
  await says(b, crypto.randomUUID());
};
/** As the set-up and the profile do it. */
const noteBirthday = async (who: Person, name: string, day: string, more: object = {}) => {
  const { pair, state } = await who.call('bootstrap');
  // `more` is spread last and so overrides what `birthdayEvent` has made.
  const event = { ...birthdayEvent(state.sharedEvents, pair.role, name, day), ...more };
  await who.send({ type: 'EVENT_SAVE', event });
};
const texts = async (who: Person) => (await who.state()).messages.map(({ text }) => text);
const days = async (who: Person) =>
  (await who.state()).sharedEvents
    .map(({ profileKey, isoDate, title }) => `${profileKey} ${isoDate} ${title}`)
    .sort();

test('when he comes back after a quarrel, she is reminded of his birthday as she has set it', async () => {
  const [anna, boris] = await come('Анна', 'Борис');
  await noteBirthday(boris, 'Борис', '1995-11-03');
  await meet(anna, boris);
  await live(anna, boris);
  const id =
    (await anna.state()).sharedEvents.find(({ profileKey }) => profileKey === 'birthday:partner')?.id ?? '';
  await anna.send({ type: 'CALENDAR_REMINDER', id, enabled: true, time: '08:00' });
  await boris.act('leave');
  await meet(anna, boris);
  expect((await anna.state()).calendarPreferences.me[id]?.time).toBe('08:00');
});

test('her own birthday, corrected in a tunnel, is hers whoever has left meanwhile', async () => {
  const [anna, gleb] = await come('Анна', 'Глеб');
  await noteBirthday(anna, 'Анна', '1997-05-17');
  await meet(anna, gleb);
  passed += MINUTE;
  // The event is made while Gleb is still there and sent, addressed to him, when he has gone.
  // Whether that request is refused doesn't matter here, so its error is swallowed. What counts is
  // that the 18th has replaced the 17th instead of standing beside it.
  const event = birthdayEvent((await anna.state()).sharedEvents, 'me', 'Анна', '1997-05-18');
  await gleb.act('leave');
  await anna.send({ type: 'EVENT_SAVE', event, to: gleb.id, now: now() }).catch(() => {});
  expect(await days(anna)).toEqual(['birthday:me 1997-05-18 День рождения · Анна']);
});

test('who deletes their birthday isn’t a minor by what the partner had guessed', async () => {
  const [anna, boris] = await come('Анна', 'Борис');
  const guess = { id: 'b', title: 'Борис', date: '', recurrence: 'yearly', kind: 'occasion' } as const;
  await anna.send({
    type: 'EVENT_SAVE',
    event: { ...guess, profileKey: 'birthday:partner', isoDate: '2012-02-03' },
  });
  await noteBirthday(boris, 'Борис', '1995-11-03');
  await meet(anna, boris);
  const own = (await boris.state()).sharedEvents.find(({ profileKey }) => profileKey === 'birthday:partner');
  await boris.send({ type: 'EVENT_DELETE', id: own?.id ?? '' });
  // Two things are checked: the deletion doesn't bring back Anna's guess of 2012, and Boris still
  // counts as an adult, as by his own date of 1995.
  expect([await days(boris), adultContentAge(await boris.state(), 'partner')]).toEqual([[], 'adult']);
});

test('her years with Boris are there again after a guest has come twice and said nothing', async () => {
  const [anna, boris, gleb] = await come('Анна', 'Борис', 'Глеб');
  await meet(anna, boris);
  await says(anna, 'Годы');
  await says(boris, 'вместе');
  await boris.act('leave');
  await meet(anna, gleb);
  passed += MINUTE;
  // She notes her birthday in «Ваши даты». A new name in her profile does the same.
  await noteBirthday(anna, 'Анна', '1997-05-17');
  await gleb.act('leave');
  expect(await texts(anna)).toEqual(['Годы', 'вместе']);
  passed += MINUTE;
  await meet(anna, gleb);
  passed += MINUTE;
  await gleb.act('leave');
  expect(await texts(anna)).toEqual(['Годы', 'вместе']);
});

test('after two visits without a word, what she says to herself isn’t for whoever comes next', async () => {
  const [anna, boris, gleb, vera] = await come('Анна', 'Борис', 'Глеб', 'Вера');
  await meet(anna, boris);
  await says(anna, 'Да');
  await says(boris, 'Нет');
  await boris.act('leave');
  // Only the first visit has a birthday noted in it. The second passes with no action at all, so
  // both kinds of silent visit come before she writes to herself.
  for (const isFirst of [true, false]) {
    await meet(anna, gleb);
    passed += MINUTE;
    if (isFirst) await noteBirthday(anna, 'Анна', '1997-05-17');
    await gleb.act('leave');
  }
  await says(anna, 'Скучаю по Борису');
  await meet(anna, vera);
  expect(await texts(vera)).toEqual([]);
});
