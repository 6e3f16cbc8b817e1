/*
 * Plays whole visits through the server's functions and checks which messages each person sees
 * afterwards. The tests share one `functions` instance, opened once, and one clock, which they
 * move on through `passed`. People meet, speak and leave only by calls like those of a client, so
 * a test reads the outcome from their state and not from the database.
 */
import { birthdayEvent } from '@/domain/calendar/birthdayEvent';
import { type Functions, openFunctions, type Person } from '@/server/testing/openFunctions';
import { chatMessage } from '@/store/testing/pairState';

/** A guest comes, says nothing, goes, and comes again. The host was somebody before that. */

const MINUTE = 60_000;
let functions: Functions;
/**
 * Added to the real time, so that a minute between two visits takes no waiting. It starts from 0
 * before each test.
 */
let passed = 0;
const now = () => Date.now() + passed;
beforeAll(async () => {
  functions = await openFunctions();
  functions.services.now = now;
});
beforeEach(() => {
  passed = 0;
});
afterAll(() => functions.close());
/**
 * The cast always promises four people. With three names the fourth would be undefined, unnoticed
 * by the type check.
 */
const come = (...names: string[]) =>
  Promise.all(names.map(functions.come)) as Promise<unknown> as Promise<[Person, Person, Person, Person]>;
const meet = async (host: Person, guest: Person) =>
  guest.call('invite_accept', await host.call('invite_create'));
/**
 * The text is the message's id, too, so it should differ within a pair. The role is read each
 * time, since the slot can change with the pair.
 */
const says = async (who: Person, text: string, more: object = {}) => {
  const { pair } = await who.call('bootstrap');
  await who.send({ type: 'MESSAGE', message: chatMessage({ id: text, from: pair.role, text }), ...more });
};
const noteBirthday = async (who: Person, name: string, day: string) => {
  const { pair, state } = await who.call('bootstrap');
  await who.send({ type: 'EVENT_SAVE', event: birthdayEvent(state.sharedEvents, pair.role, name, day) });
};
const texts = async (who: Person) => (await who.state()).messages.map(({ text }) => text);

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
  // By the rule in `homesOf`, two messages are enough for a common past here: least(500, 2 / 10.0)
  // is 0.2.
  expect(await texts(anna)).toEqual(['Годы', 'вместе']);
  passed += MINUTE;
  await meet(anna, gleb);
  passed += MINUTE;
  await gleb.act('leave');
  expect(await texts(anna)).toEqual(['Годы', 'вместе']);
});

test('after such visits, what she says to herself isn’t for whoever comes next', async () => {
  const [anna, boris, gleb, vera] = await come('Анна', 'Борис', 'Глеб', 'Вера');
  await meet(anna, boris);
  await says(anna, 'Да');
  await says(boris, 'Нет');
  await boris.act('leave');
  for (const isFirst of [true, false]) {
    await meet(anna, gleb);
    passed += MINUTE;
    if (isFirst) await noteBirthday(anna, 'Анна', '1997-05-17');
    await gleb.act('leave');
  }
  await says(anna, 'Скучаю по Борису');
  await meet(anna, vera);
  // An empty list also rules out «Да» and «Нет» from the past with Boris.
  expect(await texts(vera)).toEqual([]);
});
