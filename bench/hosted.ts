import { readFileSync } from 'node:fs';
import { materialCards } from '@/domain/catalogue/liveCatalogue';
import type { PairState } from '@/domain/records/pairState';
import { planChange, storeChange, withPair } from '@/server/functions/pairs/changePair';
import type { Services } from '@/server/functions/services';
import { type Instance, openTestProject, type TestProject } from '@/server/hosted/testing/testProject';
import { median } from './median';
import { addCouples } from './pairs/otherCouples';
import { questionOf, yearsTogether } from './pairs/yearsTogether';
import type { Result } from './run';

const YEARS = [2, 5, 10];
const ROUNDS = 5;
/**
 * In seconds and MB. The service allows an instance two seconds of processor time for each request, and 256 MB for all
 * of its requests. These limits leave some room below that.
 */
const limits = { start: 1, others: 0.5, usualMemory: 150, memory: 200 };

/**
 * Measures what the hosted function needs for pairs that have been together for years. The two partners call different
 * instances, as often happens in real use.
 */
export async function run(): Promise<Result[]> {
  // The pasts are made before the project starts: that takes so long that open connections would be closed.
  const pasts = [0, ...YEARS].map((years) => JSON.stringify(yearsTogether(years, Date.now())));
  const project = await openTestProject();
  try {
    const crowded = await amongOthers(project);
    const measured: Measured[] = [];
    for (const past of pasts) measured.push(await measure(project, JSON.parse(past)));
    const [young, ...old] = measured as [Measured, ...Measured[]];
    const yearly = old.flatMap(({ start, talk, others, usualPeak, peak }, place) => {
      const name = (what: string) => `${YEARS[place]} years: ${what}`;
      return [
        { name: name('a message over two instances / new pair'), ratio: talk / young.talk, limit: 3 },
        { name: name('seconds for a start on an empty phone'), ratio: start / 1000, limit: limits.start },
        ...Object.entries(others).map(([what, time]) => ({
          name: name(`seconds for ${what}`),
          ratio: time / 1000,
          limit: limits.others,
        })),
        { name: name('MB after an evening'), ratio: usualPeak, limit: limits.usualMemory },
        { name: name('MB after a start and searches too'), ratio: peak, limit: limits.memory },
      ];
    });
    return [...crowded, ...yearly];
  } finally {
    await project.close();
  }
}

const COUPLES = [100, 20_000] as const;

/** Measures how much longer the same work takes when many more couples use the service. */
async function amongOthers(project: TestProject): Promise<Result[]> {
  const at = await project.start('brenta');
  const [few, many] = COUPLES;
  await addCouples(project.database, few);
  const before = await usualTimes(project, at);
  await addCouples(project.database, many - few);
  const after = await usualTimes(project, at);
  return ['a message', 'a start', 'a deletion', 'forgetting nothing'].map((what, place) => ({
    name: `${what} among ${many} couples / among ${few}`,
    ratio: (after[place] ?? 0) / (before[place] ?? 0),
    limit: 3,
  }));
}

async function usualTimes(project: TestProject, at: Instance): Promise<number[]> {
  const times: [number[], number[], number[], number[]] = [[], [], [], []];
  const [messages, starts, deletions, forgetting] = times;
  for (let round = 0; round < 3 * ROUNDS; round += 1) {
    const [anna, boris] = [await newPerson(project, at), await newPerson(project, at)];
    const { code } = await anna.call(at, 'invite_create');
    await boris.call(at, 'invite_accept', { code });
    await anna.write(at, 'me');
    messages.push(await lasting(() => anna.write(at, 'me')));
    boris.forget();
    starts.push(await lasting(() => boris.call(at, 'bootstrap')));
    const plan = await anna.call(at, 'account_action_preview');
    const deletion = { ...plan, action: 'delete', word: 'удалить', requestId: 'once' };
    deletions.push(await lasting(() => anna.call(at, 'account_action', deletion)));
    forgetting.push(await lasting(() => project.database.query('SELECT private.forget_old()')));
  }
  // The shortest time of each kind counts: other work on the machine can only make times longer.
  return times.map((all) => Math.min(...all));
}

/** How long the work takes until it is answered, in ms. Most of that is the database's time. */
async function lasting(work: () => Promise<unknown>): Promise<number> {
  const begin = performance.now();
  await work();
  return performance.now() - begin;
}

type Measured = Awaited<ReturnType<typeof measure>>;

async function measure(project: TestProject, past: PairState) {
  const start = () => project.start('brenta');
  const first = await start();
  const [anna, boris] = [await newPerson(project, first), await newPerson(project, first)];
  const { code } = await anna.call(first, 'invite_create');
  await boris.call(first, 'invite_accept', { code });
  await putInPlace(project, anna.id, past);
  // These two instances have never heard of the pair.
  const [one, two] = [await start(), await start()];

  const starts: number[] = [];
  for (const person of [anna, boris, anna]) {
    person.forget();
    starts.push(await taking(await start(), (at) => person.call(at, 'bootstrap')));
  }
  const unknown = await taking(await start(), (at) => anna.write(at, 'me'));
  const [talk, answers]: [number[], number[]] = [[], []];
  await anna.write(one, 'me');
  await boris.write(two, 'partner');
  for (let round = 0; round < ROUNDS; round += 1) {
    talk.push(await taking(one, (at) => anna.write(at, 'me')));
    talk.push(await taking(two, (at) => boris.write(at, 'partner')));
  }
  for (let round = 0; round < ROUNDS; round += 1) {
    const material = questionOf(round);
    const cards = materialCards(material);
    const id = crypto.randomUUID();
    const session = { id, gameId: material.id, title: material.title, cards, index: 0, answers: {} };
    const answer = { id, cardId: cards[0]?.id, answer: cards[0]?.options?.[0] ?? 'Чай' };
    const question = { ...session, createdAt: Date.now(), activityKind: 'question' };
    await anna.send(one, { type: 'QUESTION_SEND', session: question });
    answers.push(
      await taking(two, (at) => boris.send(at, { type: 'SCENARIO_ANSWER', ...answer, person: 'partner' })),
    );
  }
  const usualPeak = Math.max(peakOf(one), peakOf(two));
  const searchFor = (query: string) => taking(one, (at) => anna.call(at, 'state', { chatScope: { query } }));
  const others = {
    'a message at an instance that knows nothing': unknown,
    'an answer after a change elsewhere': median(answers),
    'a search': await searchFor('закат'),
    'a search that finds nothing': await searchFor('ипотека'),
  };
  boris.forget();
  await boris.call(two, 'bootstrap');
  const peak = Math.max(peakOf(one), peakOf(two));
  return { start: median(starts), talk: median(talk), others, usualPeak, peak };
}

export async function newPerson(project: TestProject, home: Instance) {
  const { id, token } = await project.signIn(await project.database.signUp());
  let tags: object = {};
  const call = async ({ url }: Instance, operation: string, parameters: object = {}) => {
    const known = { chatScope: {}, chatHistoryIds: [], changeSupport: true, ...tags };
    const response = await fetch(url, {
      method: 'POST',
      headers: { Authorization: `Bearer ${token}` },
      body: JSON.stringify({ operation, ...known, ...parameters }),
    });
    const answer = await response.json();
    if (response.status !== 200) throw new Error(`${operation}: ${answer.code}`);
    const { sectionTags, mediaTag: knownMediaTag, stateTag: knownTag } = answer;
    if (sectionTags) tags = { sectionTags, knownMediaTag, knownTag };
    return answer;
  };
  const send = (at: Instance, action: object) =>
    call(at, 'action', { operationId: crypto.randomUUID(), action });
  const write = (at: Instance, from: string) =>
    send(at, {
      type: 'MESSAGE',
      message: { id: crypto.randomUUID(), from, text: 'Уже бегу', time: '12:00' },
    });
  await call(home, 'profile', { nickname: 'Ира', timezone: 'Europe/Moscow', setup_step: 'done' });
  /** The next request says that the phone has nothing yet, so the server sends everything. */
  const forget = () => {
    tags = {};
  };
  return { id, call, send, write, forget };
}

export async function putInPlace({ database }: TestProject, userId: string, past: PairState) {
  const services = {
    database,
    now: Date.now,
    log: console.error,
    push: async () => {},
    settings: { aiSelections: false, trials: true },
  } as unknown as Services;
  await withPair(services, userId, async (_, turn) => {
    if (!turn) throw new Error('There is no pair');
    await storeChange(services, turn, await planChange(services, turn, (state) => ({ ...state, ...past })));
  });
}

/** How many ms of processor time the instance's main thread takes for the work. */
export async function taking(instance: Instance, work: (at: Instance) => Promise<unknown>): Promise<number> {
  const time = () =>
    Number(readFileSync(`/proc/${instance.pid}/task/${instance.pid}/schedstat`, 'utf8').split(' ')[0]);
  const before = time();
  await work(instance);
  return (time() - before) / 1_000_000;
}

/** The most memory that the instance has ever had, in MB. */
const peakOf = ({ pid }: Instance): number =>
  Number(/VmHWM:\s*(\d+)/.exec(readFileSync(`/proc/${pid}/status`, 'utf8'))?.[1]) / 1024;
