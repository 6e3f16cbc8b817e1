import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { setTimeout as pause } from 'node:timers/promises';
import { AI_CONSENT_VERSION } from '@/domain/ai/aiConsent';
import { aiTextToken } from '@/domain/ai/aiSources';
import { withTimeZone } from '@/domain/base/localTime';
import { catalogueMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import { moodDayStamp } from '@/domain/moods/moodRules';
import { isRecommendationTag } from '@/domain/moods/moodVocabulary';
import type { AiCard } from '@/domain/records/ai';
import type { PairState } from '@/domain/records/pairState';
import { live, type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import type { CardOrder } from './cardOrder';
import { adultCards, generalCards, recordCards, topicCards } from './cardTexts';
import { writeFromTemplates } from './templateWriter';

const sources = { chat: true, moments: true, notes: true, wishes: true };

function allow(phone: Phone, person: 'me' | 'partner') {
  const preferences = { enabled: true, consentVersion: AI_CONSENT_VERSION, sources };
  return phone.send({ type: 'AI_PREFERENCES', person, preferences });
}

function wish(phone: Phone, title: string) {
  return phone.send({
    type: 'WISH_SAVE',
    wish: { id: title, title, subtitle: '', category: '', done: false },
  });
}

function newest({ snapshot }: { snapshot: { state: PairState } }): AiCard[] {
  const { aiCards } = snapshot.state;
  return aiCards.filter(({ createdAt }) => createdAt === aiCards.at(-1)?.createdAt);
}

const refusal = (answer: Promise<unknown>) =>
  answer.then(
    () => null,
    (error: Error) => error.message,
  );

describe('with the texts that come with the server', () => {
  let server: TestServer;
  beforeAll(async () => {
    server = await startTestServer({ functions: { aiSelections: true } });
  });
  afterAll(() => server.close());

  test('a selection rests on what both have shared, and tells on what', async () => {
    const [anna, boris] = await server.newPair();
    await allow(anna, 'me');
    await allow(boris, 'partner');
    await wish(anna, 'Поезд до Выборга');
    const secret = { id: 'n', title: 'Кольцо', text: '', color: '', visibility: 'private' as const };
    await anna.send({ type: 'NOTE_SAVE', note: { ...secret, owner: 'me' } });
    const adult = catalogueMaterials.find(materialAdult)?.id ?? '';
    const plan = { id: 'e', title: 'Ночь вдвоём', date: '', isoDate: '2100-01-01', imageKey: '' };
    await anna.send({ type: 'EVENT_SAVE', event: { ...plan, activity: { kind: 'game', id: adult } } });
    for (const text of ['Обожаю дождь', 'Опять этот фильм']) {
      await anna.send({ type: 'MESSAGE', message: { id: text, from: 'me', text, time: '12:00' } });
    }

    const requestId = crypto.randomUUID();
    const cards = newest(await boris.call('ai_generate', { requestId }));
    const cited = cards.flatMap((card) => card.sources.map(({ id }) => id));
    expect(cited.sort()).toEqual(['message:Обожаю дождь', 'wish:Поезд до Выборга']);
    expect(cards.every(({ generic, sources }) => generic === (sources.length === 0))).toBe(true);

    // The answer got lost, and the phone asks again.
    expect(newest(await boris.call('ai_generate', { requestId }))).toEqual(cards);
    const { createdAt = 0 } = cards[0] ?? {};
    // The application offers the explanation only to testers, but the operation answers everybody.
    expect(await anna.call('ai_status')).toEqual({ configured: true, explanations: false });
    const explained = await anna.call('ai_explain', { createdAt });
    expect(explained.cards.map(({ id }: AiCard) => id)).toEqual(cards.map(({ id }) => id));
    for (const { text, token } of explained.cards.flatMap(({ sources }: AiCard) => sources)) {
      expect(token).toBe(aiTextToken(text));
    }
    expect(await refusal(anna.call('ai_explain', { createdAt: 1 }))).toBe('INVALID_REQUEST');

    // Each source is good for one question, and no question comes twice.
    const ask = (known: number) => anna.call('ai_generate', { requestId: crypto.randomUUID(), known });
    // Anna asks as if she had not heard of this selection yet. One is enough for two.
    expect(newest(await ask(createdAt - 1))).toEqual(cards);
    const later = newest(await ask(createdAt));
    const prompts = new Set(cards.map(({ prompt }) => prompt));
    expect(later.filter(({ prompt, sources }) => prompts.has(prompt) || sources.length > 0)).toEqual([]);
    expect(later.length).toBeGreaterThan(0);

    await boris.call('ai_generate', { requestId: crypto.randomUUID() });
    expect(await refusal(anna.call('ai_generate', { requestId: crypto.randomUUID() }))).toBe(
      'AI_DAILY_LIMIT',
    );
  });

  test('what was said on a bad day or around a heavy word is left in peace', async () => {
    const day = 24 * 60 * 60_000;
    const today = withTimeZone('Europe/Moscow', () => moodDayStamp());
    const cited = async (prepare: (anna: Phone) => Promise<unknown>) => {
      const [anna, boris] = await server.newPair();
      await allow(anna, 'me');
      await allow(boris, 'partner');
      for (const [text, ago] of [
        ['Обожаю дождь', 0],
        ['Давай закажем пиццу', 6],
      ] as const) {
        const createdAt = Date.now() - ago * day;
        await anna.send({
          type: 'MESSAGE',
          message: { id: text, from: 'me', text, time: '12:00', createdAt },
        });
      }
      await prepare(anna);
      const cards = newest(await boris.call('ai_generate', { requestId: crypto.randomUUID() }));
      return {
        directions: cards.map(({ direction }) => direction),
        told: cards.flatMap(({ sources: told }) => told),
      };
    };
    const say = (text: string, ago: number) => (anna: Phone) =>
      anna.send({
        type: 'MESSAGE',
        message: { id: 'heavy', from: 'me', text, time: '12:00', createdAt: Date.now() - ago * day },
      });
    const sad = (anna: Phone) => anna.send({ type: 'MOOD_SAVE', person: 'me', day: today, mood: 'Грустно' });
    for (const prepare of [say('Бабушка умерла', 1), sad]) {
      const { told, directions } = await cited(prepare);
      expect([told, directions.filter((each) => each !== 'support' && each !== 'warmth')]).toEqual([[], []]);
    }
    expect((await cited(say('Мы расстаёмся', 7))).told).toMatchObject([{ id: 'message:Обожаю дождь' }]);
  });

  test('nothing is made while one of the two does not want it', async () => {
    const [anna, boris] = await server.newPair();
    const request = { requestId: crypto.randomUUID() };
    await allow(anna, 'me');
    expect(await refusal(anna.call('ai_generate', request))).toBe('AI_CONSENT_REQUIRED');
    await allow(boris, 'partner');
    const day = withTimeZone('Europe/Moscow', () => moodDayStamp());
    const mood = { type: 'MOOD_SAVE', person: 'partner', day, mood: 'Норм' } as const;
    await boris.send({ ...mood, need: 'space' });
    expect(await refusal(anna.call('ai_generate', request))).toBe('AI_SPACE_REQUESTED');
    await boris.send({ ...mood, need: 'play' });
    expect(newest(await anna.call('ai_generate', request)).length).toBeGreaterThan(0);
  });
});

const order: CardOrder = {
  count: 10,
  sources: [],
  interests: { directionPolicy: { reason: 'today', allowed: ['talk', 'play', 'novelty'] } } as never,
  adult: false,
  outings: false,
  earlier: [],
};

describe('a card rests only on what was surely said with pleasure', () => {
  const cited = (record: string, text: string) =>
    writeFromTemplates({ ...order, sources: [{ id: `${record}:1`, kind: 'chat', token: '', text }] }).filter(
      ({ sources: told }) => told.length > 0,
    );

  test.each([
    ['message', 'Аня: Урааа, купила билеты!!!'],
    ['message', 'Аня: Какой вкусный торт ❤️'],
    ['message', 'Аня: Давай сегодня в кино?'],
    ['message', 'Аня: го гулять снег такой красивый'],
    ['wish', 'Поехать на море'],
    ['event', 'Ужин при свечах\n2027-01-10'],
    ['event', `${catalogueMaterials.find(({ date }) => date)?.title}\n2027-01-10`],
    ['memory', 'Наш первый снег'],
    ['note', 'Рецепт блинов\nмолоко\nмёд'],
    ['answer', `${catalogueMaterials[0]?.prompt}\nАня: Пицца\nОлег: Сериалы и какао`],
  ])('%s «%s»', (record, text) => expect(cited(record, text)).not.toEqual([]));

  test.each([
    ['message', 'Аня: Собаку сегодня пришлось усыпить'],
    ['message', 'Аня: Мамы больше нет'],
    ['message', 'Аня: Какой вкусный был её борщ'],
    ['message', 'Аня: Ура, меня уволили'],
    ['message', 'Аня: Класс, опять твои друзья важнее'],
    ['message', 'Аня: Обожаю больничную еду'],
    ['message', 'Аня: пахороны, потом ужин'],
    ['message', 'Аня: Хочу пиццу((('],
    ['message', 'Аня: Фильм'],
    ['message', 'Аня: Здорово, ты с друзьями, а я дома'],
    ['message', 'Аня: Супер, ужин вдвоём с телефоном'],
    ['message', 'Аня: Жду уже три часа с ужином'],
    ['message', 'Аня: Отлично, ты купил приставку'],
    ['memory', 'Снежок'],
    ['event', 'Год\n2027-01-10'],
    ['wish', 'Вылечить маму'],
    ['wish', 'Новая работа'],
    ['event', 'Ужин\n2027-01-10\nСорок дней'],
    ['memory', 'Бусинка'],
    ['note', 'Список покупок\nбинты'],
    ['answer', `${catalogueMaterials[0]?.prompt}\nАня: Пицца\nОлег: Чтобы папа вернулся`],
    ['answer', `${catalogueMaterials[0]?.prompt}\nАня: Папа\nумер: вчера\nОлег: Торт`],
    ['answer', 'Ты мне изменяешь?\nАня: Ура\nОлег: Торт'],
  ])('not %s «%s»', (record, text) => expect(cited(record, text)).toEqual([]));
});

describe('with an outside writer', () => {
  type Write = (order: CardOrder & { rules: string }) => unknown;
  let write: Write;
  let orders: CardOrder[] = [];
  const writer = createServer(async (request, response) => {
    const order = (await json(request)) as Parameters<Write>[0];
    orders.push(order);
    const answer = await write(order);
    response.writeHead(answer ? 200 : 402).end(typeof answer === 'string' ? answer : JSON.stringify(answer));
  });
  let server: TestServer;
  let anna: Phone;
  let boris: Phone;
  beforeAll(async () => {
    await once(writer.listen(0), 'listening');
    const address = `http://localhost:${(writer.address() as AddressInfo).port}`;
    const aiWriter = { address, key: 'secret', ordersADay: 30 };
    server = await startTestServer({ functions: { aiSelections: true, aiWriter } });
  });
  beforeEach(async () => {
    [anna, boris] = await server.newPair();
    await allow(anna, 'me');
    await allow(boris, 'partner');
    orders = [];
    server.log.length = 0;
  });
  afterAll(async () => {
    await server.close();
    writer.closeAllConnections();
    writer.close();
  });

  const card = { title: 'Вёсла', prompt: 'Кто гребёт?', kind: 'question', direction: 'play', effort: 1 };
  const about = (...ids: string[]) => ({ cards: [{ ...card, adult: false, sources: ids }] });
  const generate = (phone: Phone, requestId: string = crypto.randomUUID()) =>
    phone.call('ai_generate', { requestId });
  const complaints = () => server.log.filter((line) => line.startsWith('The writer of selections'));

  test('what it writes is looked at before it counts, and a failure is told and logged', async () => {
    await wish(anna, 'Каяк');
    const requestId = crypto.randomUUID();
    const answers: [Write, string, string?][] = [
      [() => null, 'AI_PROVIDER_UNAVAILABLE', 'it refused with 402 Payment Required.'],
      [() => '{"cards": [', 'AI_INVALID_RESULT', 'its answer is not {"cards": […]} as JSON.'],
      [() => ({ cards: [{ title: 'Вёсла' }] }), 'AI_INVALID_RESULT', '1 of 1 cards could not be used.'],
      [() => about('wish:другой пары'), 'AI_INVALID_RESULT', '1 of 1 cards could not be used.'],
      [() => ({ cards: [] }), 'AI_MORE_CONTEXT'],
      [
        async () => {
          await boris.send({ type: 'WISH_DELETE', id: 'Каяк' });
          return about('wish:Каяк');
        },
        'AI_CONTEXT_CHANGED',
      ],
    ];
    for (const [answer, code, logged] of answers) {
      write = answer;
      server.log.length = 0;
      expect(await refusal(generate(anna, requestId))).toBe(code);
      expect(complaints()).toEqual(logged ? [`The writer of selections: ${logged}`] : []);
    }
    await wish(anna, 'Каноэ');
    write = ({ sources: told }) => about(...told.map(({ id }) => id));
    expect(newest(await generate(anna, requestId))).toMatchObject([
      { ...card, generic: false, sources: [{ id: 'wish:Каноэ', kind: 'wishes' }] },
    ]);
  });

  test('one bad card spoils nothing', async () => {
    const prompts = [
      'Кто гребёт?',
      'Кто гребёт?',
      ' ',
      '<b>Кто</b> гребёт?',
      '**Кто** гребёт?',
      'Напиши на kayak.example',
      'Смотри https://kayak',
      'Кто гребёт после похорон?',
      'Кто разденется первым?',
      'Кто из вас готов(а) грести 5 км, т.е. до «Маяка» — и обратно? 🛶',
    ];
    write = () => ({ cards: [null, ...prompts.map((prompt) => ({ ...about().cards[0], prompt }))] });
    expect(newest(await generate(anna)).map(({ prompt }) => prompt)).toEqual([prompts[0], prompts.at(-1)]);
  });

  test('it gets the newest of what both allow now, and no more than it is paid to read', async () => {
    const note = { id: 'n', title: 'Кольцо', text: '', color: '' };
    await anna.send({ type: 'NOTE_SAVE', note });
    write = ({ sources: told }) => ({
      cards: [{ ...about(...told.map(({ id }) => id)).cards[0], prompt: 'Кому кольцо?' }],
    });
    await generate(anna);
    await anna.send({ type: 'NOTE_DELETE', id: 'n' });
    for (let index = 0; index < 20; index += 1) {
      const text = `${index} ${'я'.repeat(1990)}`;
      await anna.send({ type: 'MESSAGE', message: { id: `${index}`, from: 'me', text, time: '12:00' } });
    }
    write = () => about();
    await generate(boris);
    // Both phones are told that an outside service writes, since they say so beside the switches.
    expect((await boris.call('state')).state.aiWriterOutside).toBe(true);
    const [, order] = orders;
    expect(JSON.stringify(order)).not.toContain('ольцо');
    expect(order?.sources.map(({ id }) => id).at(-1)).toBe('message:19');
    expect(JSON.stringify(order?.sources).length).toBeLessThan(24_100);
  });

  test('nothing is ordered twice', async () => {
    write = async () => {
      await pause(300);
      return about();
    };
    const requestId = crypto.randomUUID();
    const asked = [generate(anna, requestId), generate(anna, requestId), generate(boris)];
    const cards = (await Promise.all(asked)).map(newest);
    expect(orders).toHaveLength(1);
    expect(cards).toEqual([cards[0], cards[0], cards[0]]);
  });

  const leave = async (phone: Phone) => {
    const plan = await phone.call('account_action_preview');
    const requestId = crypto.randomUUID();
    await phone.call('account_action', { ...plan, action: 'leave', word: 'покинуть', requestId });
  };

  test('who is in another pair meanwhile gets nothing that speaks of the former partner', async () => {
    const [vera] = await server.newPair();
    write = async () => {
      for (const phone of [anna, vera]) await leave(phone);
      await anna.call('invite_accept', await vera.call('invite_create'));
      return about();
    };
    expect(await refusal(generate(anna))).toBe('AI_CONTEXT_CHANGED');
  });

  test('who leaves and meets again has used up no less of the day', async () => {
    const codes: (string | null)[] = [];
    for (let meeting = 0; meeting < 4; meeting += 1) {
      const [own] = about().cards;
      write = () => ({
        cards: [{ ...own, title: `${meeting} лодок`, prompt: `${own?.prompt} ${meeting}?` }],
      });
      codes.push(await refusal(generate(anna)));
      await leave(anna);
      await anna.call('invite_accept', await boris.call('invite_create'));
    }
    expect(codes).toEqual([null, null, null, 'AI_DAILY_LIMIT']);
  });

  test('two who have only just met get theirs, though each of them does something meanwhile', async () => {
    write = async () => {
      await live(anna, boris);
      return about();
    };
    expect(newest(await generate(anna))).toMatchObject([card]);
  });

  test('what was written counts, also when one of the two has changed their mind meanwhile', async () => {
    write = async () => {
      const preferences = { enabled: false, consentVersion: AI_CONSENT_VERSION, sources };
      await boris.send({ type: 'AI_PREFERENCES', person: 'partner', preferences });
      return about();
    };
    for (let selection = 0; selection < 3; selection += 1) {
      expect(await refusal(generate(anna))).toBe('AI_CONSENT_REQUIRED');
      await allow(boris, 'partner');
    }
    expect(await refusal(generate(anna))).toBe('AI_DAILY_LIMIT');
    expect(orders).toHaveLength(3);
  });

  test('a writer that fails is not asked without end, for one pair or for all', async () => {
    write = () => null;
    for (let press = 0; press < 12; press += 1) {
      expect(await refusal(generate(anna))).toBe('AI_PROVIDER_UNAVAILABLE');
    }
    expect(orders).toHaveLength(10);
    const [vera, gleb] = await server.newPair();
    await allow(vera, 'me');
    await allow(gleb, 'partner');
    const codes: (string | null)[] = [];
    for (let press = 0; press < 10; press += 1) codes.push(await refusal(generate(vera)));
    expect(codes.at(-1)).toBe('AI_BUSY');
  });
});

test('who has nothing new to quote still gets a selection, for years', () => {
  const earlier: string[] = [];
  for (let selection = 0; selection < 50; selection += 1) {
    const prompts = writeFromTemplates({ ...order, earlier }).map(({ prompt }) => prompt);
    expect(prompts.length).toBeGreaterThanOrEqual(3);
    expect(earlier.slice(-6)).not.toEqual(expect.arrayContaining(prompts.slice(0, 1)));
    earlier.push(...prompts);
  }
});

test('every card is written down whole, and new to whoever knows the catalogue', () => {
  const known = new Set(JSON.stringify(catalogueMaterials).match(/"prompt":"[^"]+"/g));
  const about = [...Object.values(recordCards), ...topicCards.map(({ cards }) => cards)];
  const lines = [...about, generalCards, adultCards].flatMap((cards) => cards.trim().split('\n'));
  for (const line of lines) {
    const [, direction, title, prompt] =
      /^(\w+) (?:question|activity|outing)(?: away)? \| ([^|]{3,40}) \| ([^|]{20,170}[.?])$/.exec(line) ?? [];
    expect([line, isRecommendationTag(direction)]).toEqual([line, true]);
    expect(known.has(`"prompt":${JSON.stringify(prompt)}`)).toBe(false);
    expect(title).not.toMatch(/\.$/);
  }
  expect(new Set(lines.map((line) => line.split(' | ')[2])).size).toBe(lines.length);
});
