import { isMyNuancesSession } from '@/domain/questionnaire/questionnaire';
import type { MyNuancesAnswer } from '@/domain/records/preferences';
import { type Functions, openFunctions, type Person } from '@/server/testing/openFunctions';
import { unreadChatCount } from '@/store/dialogue/readMarks';
import { chatMessage } from '@/store/testing/pairState';

/** The three cards about «Мои тонкости» in the dialogue, when people come and go. */

let functions: Functions;
beforeAll(async () => {
  functions = await openFunctions();
});
afterAll(() => functions.close());

const come = (...names: string[]) =>
  Promise.all(names.map(functions.come)) as Promise<unknown> as Promise<[Person, Person, Person]>;
const meet = async (host: Person, guest: Person) =>
  guest.call('invite_accept', await host.call('invite_create'));

async function tell(person: Person, texts: string[], before?: MyNuancesAnswer[]) {
  const { role, companion, connected, isNew } = (await person.call('bootstrap')).pair;
  // Where a partner has gone before the two had a past, phones take it as told to whoever comes.
  const to = isNew && !connected ? undefined : companion;
  const answers = texts.map((text) => ({ choices: [], text }));
  const revision = crypto.randomUUID();
  await person.send({ type: 'MY_NUANCES_SAVE', person: role, revision, answers, before, to });
}

/** Answers the last question by a reply to its card, and not in the form. */
async function reply(person: Person, answer: string) {
  const { role, companion: to } = (await person.call('bootstrap')).pair;
  const place = { id: 'my-nuances:together', cardId: 'together', person: role };
  await person.send({ type: 'SCENARIO_ANSWER', ...place, answer, to });
}

async function greet(...people: Person[]) {
  for (const person of people) {
    const { role: from, companion: to } = (await person.call('bootstrap')).pair;
    await person.send({ type: 'MESSAGE', message: chatMessage({ id: crypto.randomUUID(), from }), to });
  }
}

/** How many messages are new for each of them. Then they have read these. */
const news = (...people: Person[]) =>
  Promise.all(
    people.map(async (person) => {
      const { pair, state } = await person.call('bootstrap');
      await person.send({ type: 'CHAT_READ', person: pair.role });
      return unreadChatCount(state);
    }),
  );

/** What the cards say to somebody: the answers of both, once these are open. */
async function cards(person: Person) {
  const { messages, scenarioSessions } = await person.state();
  const told = messages.filter(({ scenarioSessionId }) => isMyNuancesSession(scenarioSessionId));
  expect(scenarioSessions).toHaveLength(told.length);
  return told.map(({ questionAnswer }) => questionAnswer?.answers.map(({ text }) => text).join() ?? 'waits');
}

const hers = ['Чай', 'Шум', 'Спать'];
const his = ['Объятия', 'Тишина', 'Гулять'];
const both = ['Чай,Объятия', 'Шум,Тишина', 'Спать,Гулять'];
const waiting = ['waits', 'waits', 'waits'];

test('what somebody has answered alone is news for the other one, and never for themselves', async () => {
  const [anna, boris] = await come('Анна', 'Борис');
  await tell(anna, hers);
  await tell(boris, his);
  await meet(anna, boris);
  expect([await cards(anna), await cards(boris)]).toEqual([both, both]);
  expect(await news(anna, boris)).toEqual([3, 0]);

  // He goes home with his answers, and comes back.
  await greet(boris);
  await boris.act('leave');
  expect([await cards(anna), await cards(boris)]).toEqual([waiting, waiting]);
  expect(await news(anna, boris)).toEqual([1, 0]);
  await meet(anna, boris);
  expect(await news(anna, boris)).toEqual([3, 0]);

  // From a common past she goes without hers. She is "me" there, and comes back as his guest.
  await greet(anna, boris);
  await news(anna, boris);
  await anna.act('leave');
  await tell(anna, ['Чай', 'Дождь', 'Спать']);
  await meet(boris, anna);
  expect(await cards(boris)).toEqual(['Чай,Объятия', 'Дождь,Тишина', 'Спать,Гулять']);
  expect(await news(anna, boris)).toEqual([0, 1]);
});

test('cards wait only where their answers are', async () => {
  const [anna, boris, vera] = await come('Анна', 'Борис', 'Вера');
  await tell(anna, hers);
  await meet(boris, anna);
  expect([await cards(boris), await news(boris)]).toEqual([waiting, [3]]);
  await anna.act('leave');
  expect([await cards(anna), await cards(boris)]).toEqual([waiting, []]);

  await meet(boris, anna);
  await greet(anna, boris);
  await anna.act('leave');
  expect([await cards(anna), await cards(boris)]).toEqual([[], waiting]);
  await meet(anna, vera);
  expect(await cards(vera)).toEqual([]);
  await vera.act('leave');
  await tell(anna, hers);
  expect(await cards(anna)).toEqual(waiting);
});

test('he never reads an answer that she has deleted while her tablet was in a tunnel', async () => {
  const [anna, boris] = await come('Анна', 'Борис');
  await tell(anna, hers);
  const onTablet = (await anna.state()).personalNuances.me?.answers;
  await anna.send({ type: 'MESSAGE_DELETE', id: 'scenario:my-nuances:together:together' });
  await meet(anna, boris);
  await tell(anna, ['Какао', 'Шум', 'Спать'], onTablet);
  await tell(boris, his);
  expect(await cards(boris)).toEqual(['Какао,Объятия', 'Шум,Тишина', 'waits']);
  expect(JSON.stringify(await boris.state())).not.toContain('Спать');
});

test('what she has written under his card stays, whatever he does with his answers', async () => {
  const [anna, boris, vera] = await come('Анна', 'Борис', 'Вера');
  await tell(boris, his);
  await meet(anna, boris);
  await reply(anna, 'Танцевать');
  const replied = ['waits', 'waits', 'Танцевать,Гулять'];
  expect([await cards(anna), await cards(boris)]).toEqual([replied, replied]);

  // He goes home with his answers, changes one, and comes back.
  await boris.act('leave');
  expect([await cards(anna), await cards(boris)]).toEqual([['waits'], waiting]);
  await tell(boris, ['Объятия', 'Тишина', 'Готовить']);
  await meet(anna, boris);
  expect(await cards(boris)).toEqual(['waits', 'waits', 'Танцевать,Готовить']);
  await tell(boris, his);
  expect(await cards(boris)).toEqual(replied);

  // It is for him and nobody else, and gives way to what she says in the form.
  await anna.act('leave');
  await meet(anna, vera);
  expect(await cards(vera)).toEqual([]);
  await vera.act('leave');
  await meet(boris, anna);
  expect(await cards(boris)).toEqual(replied);
  await tell(anna, hers);
  await boris.act('delete');
  expect((await cards(anna)).sort()).toEqual([...both].sort());
});

test('what she has written under his card is gone when she deletes it, or takes back what came after it', async () => {
  const [anna, boris, gleb] = await come('Анна', 'Борис', 'Глеб');
  const remove = () => anna.send({ type: 'MESSAGE_DELETE', id: 'scenario:my-nuances:together:together' });
  await tell(boris, his);
  await meet(anna, boris);
  await reply(anna, 'Танцевать');
  await boris.act('leave');
  await remove();
  await meet(anna, boris);
  expect(await cards(boris)).toEqual(waiting);

  await reply(anna, 'Петь');
  await boris.act('leave');
  // What she says in the form while she is alone goes along with her. Elsewhere she takes it back.
  await tell(anna, hers);
  await meet(gleb, anna);
  await remove();
  await anna.act('leave');
  await meet(anna, boris);
  expect(await cards(boris)).toEqual(['Чай,Объятия', 'Шум,Тишина', 'waits']);
});
