import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { json } from 'node:stream/consumers';
import { AI_CONSENT_VERSION } from '@/domain/ai/aiConsent';
import { aiTextToken } from '@/domain/ai/aiSources';
import { withTimeZone } from '@/domain/base/localTime';
import { catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import { moodDayStamp } from '@/domain/moods/moodRules';
import { isRecommendationTag } from '@/domain/moods/moodVocabulary';
import type { AiCard } from '@/domain/records/ai';
import type { PairState } from '@/domain/records/pairState';
import { type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import type { CardOrder } from './cardOrder';
import { adultCards, generalCards, recordCards, topicCards } from './cardTexts';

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
    for (const text of ['Опять дождь', 'После похорон посмотрим фильм']) {
      await anna.send({ type: 'MESSAGE', message: { id: text, from: 'me', text, time: '12:00' } });
    }

    const requestId = crypto.randomUUID();
    const cards = newest(await boris.call('ai_generate', { requestId }));
    const cited = cards.flatMap((card) => card.sources.map(({ id }) => id));
    expect(cited.sort()).toEqual(['message:Опять дождь', 'wish:Поезд до Выборга']);
    expect(cards.every(({ generic, sources }) => generic === (sources.length === 0))).toBe(true);

    // The answer got lost, and the phone asks again.
    expect(newest(await boris.call('ai_generate', { requestId }))).toEqual(cards);
    const { createdAt = 0 } = cards[0] ?? {};
    const explained = await anna.call('ai_explain', { createdAt });
    expect(explained.cards.map(({ id }: AiCard) => id)).toEqual(cards.map(({ id }) => id));
    for (const { text, token } of explained.cards.flatMap(({ sources }: AiCard) => sources)) {
      expect(token).toBe(aiTextToken(text));
    }
    expect(await refusal(anna.call('ai_explain', { createdAt: 1 }))).toBe('INVALID_REQUEST');

    // Each source is good for one question, and no question comes twice.
    const ask = (known: number) => anna.call('ai_generate', { requestId: crypto.randomUUID(), known });
    // She asked before she had heard of them, and one selection is enough for two.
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

test('an outside writer gets the order, and what it writes is looked at before it counts', async () => {
  let write: (order: CardOrder) => unknown;
  const writer = createServer(async (request, response) => {
    const answer = await write((await json(request)) as CardOrder);
    response.writeHead(answer ? 200 : 500).end(JSON.stringify(answer));
  });
  await once(writer.listen(0), 'listening');
  const address = `http://localhost:${(writer.address() as AddressInfo).port}`;
  const functions = { aiSelections: true, aiWriter: { address, key: 'secret' } };
  const server = await startTestServer({ functions });
  try {
    const [anna, boris] = await server.newPair();
    await allow(anna, 'me');
    await allow(boris, 'partner');
    await wish(anna, 'Каяк');
    const card = { title: 'Вёсла', prompt: 'Кто гребёт?', kind: 'question', direction: 'play', effort: 1 };
    const about = (...ids: string[]) => ({ cards: [{ ...card, adult: false, sources: ids }] });
    const request = { requestId: crypto.randomUUID() };
    const answers: [typeof write, string][] = [
      [() => null, 'AI_PROVIDER_UNAVAILABLE'],
      [() => ({ cards: [{ title: 'Вёсла' }] }), 'AI_INVALID_RESULT'],
      [() => about('wish:другой пары'), 'AI_INVALID_RESULT'],
      [() => ({ cards: [] }), 'AI_MORE_CONTEXT'],
      [
        async () => {
          await boris.send({ type: 'WISH_DELETE', id: 'Каяк' });
          return about('wish:Каяк');
        },
        'AI_CONTEXT_CHANGED',
      ],
    ];
    for (const [answer, code] of answers) {
      write = answer;
      expect(await refusal(anna.call('ai_generate', request))).toBe(code);
    }
    await wish(anna, 'Каноэ');
    write = ({ sources }) => about(...sources.map(({ id }) => id));
    expect(newest(await anna.call('ai_generate', request))).toMatchObject([
      { ...card, generic: false, sources: [{ id: 'wish:Каноэ', kind: 'wishes' }] },
    ]);

    // He asks while hers is being written.
    write = async () => {
      write = () => about();
      await boris.call('ai_generate', { requestId: crypto.randomUUID() });
      return about();
    };
    const { snapshot } = await anna.call('ai_generate', { requestId: crypto.randomUUID() });
    expect(new Set(snapshot.state.aiCards.map(({ createdAt }: AiCard) => createdAt)).size).toBe(2);
  } finally {
    await server.close();
    writer.closeAllConnections();
    writer.close();
  }
});

test('every card is written down whole, and new to whoever knows the catalogue', () => {
  const known = new Set(JSON.stringify(catalogueMaterials).match(/"prompt":"[^"]+"/g));
  const about = [...Object.values(recordCards), ...topicCards.map(({ cards }) => cards)];
  const lines = [...about, generalCards, adultCards].flatMap((cards) => cards.trim().split('\n'));
  for (const line of lines) {
    const [, direction, title, prompt] =
      /^(\w+) (?:question|activity|outing) \| ([^|]{3,40}) \| ([^|]{20,170}[.?])$/.exec(line) ?? [];
    expect([line, isRecommendationTag(direction)]).toEqual([line, true]);
    expect(known.has(`"prompt":${JSON.stringify(prompt)}`)).toBe(false);
    expect(title).not.toMatch(/\.$/);
  }
  expect(new Set(lines.map((line) => line.split(' | ')[2])).size).toBe(lines.length);
});
