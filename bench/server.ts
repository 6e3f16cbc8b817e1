import { Agent, request } from 'node:http';
import { dayStamp } from '@/domain/base/localTime';
import type { ChatMessage, ReadMarks } from '@/domain/records/dialogue';
import type { Memory } from '@/domain/records/moments';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import type { DailyTaskRecord } from '@/domain/records/tasks';
import { type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import { livedInState } from '@/store/testing/livedInState';
import { median } from './median';
import type { Result } from './run';

const MESSAGES = 20_000;
/** The time from one message to the next. */
const EVERY = 100 * 60_000;
const DAY = 24 * 60 * 60_000;

export async function run(): Promise<Result[]> {
  const server = await startTestServer({ functions: { trials: true } });
  try {
    return [...(await compareAges(server)), await writeTogether(server)];
  } finally {
    await server.close();
  }
}

/** What years together cost, and what it costs to hear that nothing is new. */
async function compareAges(server: TestServer): Promise<Result[]> {
  const [newcomer] = await server.newPair();
  const [oldHand] = await server.newPair();
  await oldHand.call('trial_state', { state: manyYears(Date.now()) });
  const [young, old] = [await openDevice(server, newcomer), await openDevice(server, oldHand)];

  const times = {
    young: [] as number[],
    old: [] as number[],
    nothing: [] as number[],
    everything: [] as number[],
  };
  const measure = async (list: number[], work: () => Promise<unknown>) => {
    const start = performance.now();
    await work();
    list.push(performance.now() - start);
  };
  // In turns, so that a busy machine slows all of them down alike.
  for (let round = 0; round < 100; round += 1) {
    await measure(times.young, () => young.write());
    await measure(times.old, () => old.write());
    await old.ask('state');
    await measure(times.nothing, () => old.ask('state'));
    await measure(times.everything, () => old.ask('state', { sectionTags: {}, knownTag: undefined }));
  }
  return [
    {
      name: 'an action after 20,000 messages / in a new pair',
      ratio: median(times.old) / median(times.young),
      limit: 3,
    },
    {
      name: 'asking when nothing is new / for everything',
      ratio: median(times.nothing) / median(times.everything),
      limit: 0.1,
    },
  ];
}

/** 200 pairs at once: none of them may fail. */
async function writeTogether(server: TestServer): Promise<Result> {
  const phones: Phone[] = [];
  while (phones.length < 200) {
    phones.push(...(await Promise.all(['Аня', 'Ира', 'Оля', 'Юля'].map(server.newPhone))));
  }
  const devices = await Promise.all(phones.map((phone) => openDevice(server, phone)));
  const writes = devices.flatMap((device) => Array.from({ length: 5 }, () => device.write()));
  const failed = (await Promise.allSettled(writes)).filter(({ status }) => status === 'rejected');
  return { name: '200 pairs writing at once: failures', ratio: failed.length, limit: 0 };
}

/** Asks as the application does: it says what it has, so that only the rest comes. */
async function openDevice(server: TestServer, { client }: Phone) {
  const { data } = await client.auth.getSession();
  const agent = new Agent({ keepAlive: true });
  const headers = {
    Authorization: `Bearer ${data.session?.access_token}`,
    'Content-Type': 'application/json',
  };
  let tags: object = {};

  const ask = async (operation: string, parameters: object = {}) => {
    const body = { operation, chatScope: {}, chatHistoryIds: [], ...tags, ...parameters };
    const answer = await new Promise<Record<string, unknown>>((resolve, reject) => {
      const sent = request(`${server.url}/functions/v1/brenta`, { method: 'POST', agent, headers });
      sent.on('error', reject);
      sent.on('response', async (response) => {
        const text = Buffer.concat(await response.toArray()).toString();
        if (response.statusCode === 200) resolve(JSON.parse(text));
        else reject(new Error(text));
      });
      sent.end(JSON.stringify(body));
    });
    const { sectionTags, mediaTag: knownMediaTag, stateTag: knownTag } = answer;
    if (sectionTags) tags = { sectionTags, knownMediaTag, knownTag };
    return answer;
  };
  const write = () => {
    const message = { id: crypto.randomUUID(), from: 'me', text: 'Уже бегу', time: '12:00' };
    return ask('action', { operationId: crypto.randomUUID(), action: { type: 'MESSAGE', message } });
  };
  await ask('state');
  return { ask, write };
}

/** A couple that has used everything, and has written, played and taken photos for years. */
function manyYears(now: number): PairState {
  const state = livedInState(now);
  const sessions: ScenarioSession[] = [];
  const memories: Memory[] = [];
  const messages = Array.from({ length: MESSAGES }, (_, index): ChatMessage => {
    const createdAt = now - (MESSAGES - index) * EVERY;
    const id = `${createdAt}-${index}`;
    const from = index % 2 ? 'me' : 'partner';
    const message: ChatMessage = { id, from, text: `Буду через ${index} минут`, time: '12:00', createdAt };
    if (index % 10 === 0) return { ...message, reactions: { me: ['❤️'] } };
    if (index % 20 === 1) {
      const imageUri = `brenta-file:remote/photos/${index}.jpg`;
      memories.push({
        imageKey: '',
        id: `moment-${id}`,
        title: '',
        date: '',
        uri: imageUri,
        sourceMessageId: id,
        owner: from,
        createdAt,
      });
      return { ...message, text: '', imageUri, momentId: `moment-${id}` };
    }
    if (index % 20 > 2) return message;
    const cards = ['Чай или кофе?', 'Море или горы?', 'Кто первый засыпает?'].map((prompt, card) => ({
      id: `${card}`,
      prompt,
    }));
    const answer = { me: 'Смотря какая погода и кто готовит', partner: 'Всё равно, лишь бы вдвоём' };
    const answers = { 0: answer, 1: answer, 2: answer };
    sessions.push({ id, gameId: id, title: 'Чай', createdAt, endedAt: createdAt, cards, index: 2, answers });
    const systemEvent = { kind: 'result', key: id, updatedAt: createdAt, revision: 1 } as const;
    return { ...message, from: 'system', systemEvent, actor: 'partner', scenarioSessionId: id };
  });
  // There is one for every day.
  const dailyTasks = Object.fromEntries(
    Array.from({ length: (MESSAGES * EVERY) / DAY }, (_, index): [string, DailyTaskRecord] => {
      const createdAt = now - index * DAY;
      const answers = { me: 'Сегодня это был кофе в постель', partner: 'А у меня звонок в обед' };
      const day = dayStamp(createdAt);
      return [day, { day, taskId: `task-${index}`, createdAt, completedBy: ['me', 'partner'], answers }];
    }),
  );
  const read: ReadMarks = Object.fromEntries(
    messages.map(({ id, systemEvent }) => [id, systemEvent ? 'event:1' : 'legacy']),
  );
  return {
    ...state,
    messages: [...messages, ...state.messages],
    chatRead: { me: { ...read, ...state.chatRead.me }, partner: { ...read, ...state.chatRead.partner } },
    scenarioSessions: [...sessions, ...state.scenarioSessions],
    memories: [...memories, ...state.memories],
    dailyTasks: { ...dailyTasks, ...state.dailyTasks },
  };
}
