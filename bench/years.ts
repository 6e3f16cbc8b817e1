import { setTimeout as pause } from 'node:timers/promises';
import { startAccountDevice } from '@/cloud/testing/accountDevice';
import { materialCards } from '@/domain/catalogue/liveCatalogue';
import type { ChatScope } from '@/domain/records/dialogue';
import { hangUp, PASSWORD, type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';
import { median } from './median';
import { startSlowLine } from './pairs/slowLine';
import { questionOf, yearsTogether } from './pairs/yearsTogether';
import type { Result } from './run';

const ROUNDS = 9;
/** The longest request that the test server accepts, in bytes. `trial_state` sends it ten years of a pair at once. */
const LONGEST_PAST = 200 * 1024 * 1024;
const REPLY = 15;
/** In Mbit/s. */
const USUAL_LINE = 5;
const POOR_LINE = 1;
/** In seconds. A phone gives up a request that takes longer, and begins it anew. */
const PATIENCE = 20;
/** How many kB a start may fetch for each year of the pair. It fetches all that the pair has except its dialogue. */
const START_A_YEAR = 300;
/** How many times longer the server may take for an action in an old pair than in a new one. */
const SERVED = 8;

/**
 * Measures the traffic and the time that a pair of some years needs. The server and the client code are the real ones,
 * and a simulated mobile connection lies between them.
 */
export async function run(): Promise<Result[]> {
  // The pasts are made before the server starts: that takes so long that open connections would be closed.
  const pasts = [0, 2, 5, 10].map((years) => ({ years, state: yearsTogether(years, Date.now()) }));
  const server = await startTestServer({
    functions: { trials: true, longestBody: LONGEST_PAST },
  });
  const pairs: Pair[] = [];
  try {
    const couples: { years: number; phones: [Phone, Phone] }[] = [];
    for (const { years, state } of pasts) {
      const phones = await server.newPair();
      await phones[0].call('trial_state', { state });
      couples.push({ years, phones });
    }
    // The server still has in its caches all that it has just received of these pairs. A real one wouldn't.
    await server.restart();
    for (const { years, phones } of couples) pairs.push(await openPair(server, years, phones));
    // In turns, so that a busy machine slows all of them down alike.
    for (let round = 0; round < ROUNDS; round += 1) {
      for (const pair of pairs) await pair.answer(round);
    }
    const [young, ...old] = pairs as [Pair, ...Pair[]];
    const results: Result[] = [];
    for (const { years, times, sizes } of old) {
      for (const [what, ratio] of Object.entries(await sizes())) {
        const limit = what === 'a start' ? years * START_A_YEAR : REPLY;
        results.push({ name: `${years} years: kB for ${what}`, ratio, limit });
      }
      const ratio = (time: keyof typeof times) => median(times[time]) / median(young.times[time]);
      results.push(
        {
          name: `${years} years: until the partner sees an answer / new pair`,
          ratio: ratio('seen'),
          limit: 2,
        },
        {
          name: `${years} years: an answer on the server / new pair`,
          ratio: ratio('served'),
          limit: SERVED,
        },
      );
    }
    for (const { years, startOnPoorLine } of old) {
      const name = `${years} years: seconds for a start at ${POOR_LINE} Mbit/s`;
      results.push({ name, ratio: await startOnPoorLine(), limit: PATIENCE });
    }
    return results;
  } finally {
    for (const pair of pairs) await pair.close();
    await server.close();
  }
}

type Pair = Awaited<ReturnType<typeof openPair>>;

async function openPair(server: TestServer, years: number, [anna, boris]: [Phone, Phone]) {
  const [hers, his] = [
    await openDevice(server, anna, USUAL_LINE),
    await openDevice(server, boris, USUAL_LINE),
  ];
  const times = { seen: [] as number[], served: [] as number[] };
  const answers: number[] = [];

  async function answer(round: number) {
    const material = questionOf(round);
    const cards = materialCards(material);
    const id = `question-${round}`;
    const card = { id, cardId: cards[0]?.id ?? '', answer: cards[0]?.options?.[0] ?? 'Чай' };
    const session = { id, gameId: material.id, title: material.title, cards, index: 0, answers: {} };
    await hers.send({
      type: 'QUESTION_SEND',
      session: { ...session, createdAt: Date.now(), activityKind: 'question' },
    });
    await his.until(({ snapshot }) => snapshot?.state?.scenarioSessions.some((each) => each.id === id));

    const start = performance.now();
    const seen = his
      .until(
        ({ snapshot }) =>
          snapshot?.state?.scenarioSessions.find((each) => each.id === id)?.answers[card.cardId]?.me,
      )
      .then(() => times.seen.push(performance.now() - start));
    answers.push(await hers.weigh(() => hers.send({ type: 'SCENARIO_ANSWER', ...card, person: 'me' })));
    await seen;

    // This answer goes straight to the server, so that only the server's time is measured. The tags tell the server
    // what his device already has.
    const { sectionTags, mediaTag: knownMediaTag } = his.account.state().snapshot ?? {};
    const action = { type: 'SCENARIO_ANSWER', ...card, person: 'partner' };
    const known = { sectionTags, knownMediaTag, changeSupport: true, chatHistoryIds: [] };
    const asked = performance.now();
    const { revision } = await boris.call('action', { operationId: id, action, ...known });
    times.served.push(performance.now() - asked);
    for (const device of [hers, his]) await device.until(({ snapshot }) => snapshot?.revision === revision);
  }

  async function sizes() {
    const { send, weigh, turnTo } = hers;
    const game = { id: 'game', round: 0, revision: 0 };
    await send({ type: 'TABLE_GAME_START', id: game.id, gameId: 'tic-tac-toe', mode: 'one-device' });
    const { uri: imageUri } = await anna.call('media', { base64: 'iVBORw0KGgo=', mimeType: 'image/png' });
    const message = { id: 'photo', from: 'me', text: '', time: '12:00', imageUri } as const;
    const anchor = hers.account.state().snapshot?.state?.chatPage?.ids[0];
    return {
      'a start': hers.start,
      'an answer': Math.max(...answers),
      'a game move': await weigh(() => send({ type: 'TABLE_GAME_MOVE', ...game, index: 4 })),
      'a move of the wish cards': await drawWishCards(),
      'a photo message': await weigh(() => send({ type: 'MESSAGE', message })),
      'an older page': await weigh(() => turnTo({ anchor, direction: 'older' })),
      'a search': await weigh(() => turnTo({ query: 'закат' })),
    };
  }

  /** Draws a card in both games of wish cards, whose records hold a whole deck. Answers the kB of the heavier reply. */
  async function drawWishCards() {
    const weights: number[] = [];
    for (const id of ['wish-cards-dark-1', 'wish-cards-dark-2'] as const) {
      const consent = { adultConsent: true, localConsent: true };
      const draw = { type: 'TABLE_GAME_WISH', move: 'draw', id, round: 0, revision: 0 } as const;
      await hers.send({ type: 'TABLE_GAME_START', id, gameId: id, mode: 'one-device', ...consent });
      weights.push(await hers.weigh(() => hers.send(draw)));
      await hers.until(
        ({ snapshot }) => snapshot?.state?.tableGames.find((game) => game.id === id)?.revision,
      );
    }
    return Math.max(...weights);
  }

  async function startOnPoorLine() {
    const device = await openDevice(server, anna, POOR_LINE);
    await device.close();
    return device.firstStart / 1000;
  }

  return {
    years,
    times,
    answer,
    sizes,
    startOnPoorLine,
    close: () => Promise.all([hers.close(), his.close()]),
  };
}

/**
 * Signs the person in over a connection of their own, and starts their account twice. During the second start it sends
 * an action while the account is still loading.
 */
async function openDevice(server: TestServer, { client }: Phone, megabits: number) {
  const line = await startSlowLine(server.url, megabits);
  const device = startAccountDevice(line.url);
  const email = (await client.auth.getSession()).data.session?.user.email ?? '';
  await device.client.auth.signInWithPassword({ email, password: PASSWORD });
  const link = () => {
    const { remote } = device.account.state();
    if (!remote) throw new Error('There is no pair');
    return remote;
  };
  const send = (action: StoreAction) => link().send(crypto.randomUUID(), { ...action, now: Date.now() });
  const read = () => link().read(new AbortController().signal);

  // The first start leaves the copy of the account from which the next one begins.
  const begun = performance.now();
  let stop = device.account.start();
  await device.until(({ remote }) => remote, 2 * PATIENCE * 1000);
  const firstStart = performance.now() - begun;
  stop();
  await pause(0);
  const start = await line.weigh(async () => {
    stop = device.account.start();
    await device.until(({ remote }) => remote);
    await send({ type: 'RUBY_VISIT', utcOffsetMinutes: 180 });
    await device.until(({ loading }) => !loading);
  });

  let reading: Promise<unknown> = Promise.resolve();
  const unsubscribe = link().subscribe(() => {
    reading = read().catch(() => {});
  });
  await pause(500);
  return {
    ...device,
    start,
    firstStart,
    send,
    weigh: line.weigh,
    turnTo(scope: ChatScope) {
      link().setChatScope(scope);
      return reading;
    },
    async close() {
      unsubscribe();
      stop();
      await device.client.auth.stopAutoRefresh();
      await hangUp(device.client);
      line.close();
    },
  };
}
