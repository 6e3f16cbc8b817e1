import { memoryStorage } from '@/platform/testing/memoryStorage';
import { openClient, startTestServer, type TestServer } from '@/server/testing/testServer';
import { botAddress, isBotLink, waitForTelegram } from './telegramBot';
import { createTelegramRequest, watchTelegramStatus } from './telegramClient';
import { connectTelegram } from './telegramConnection';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

/** A phone whose owner answers the bot under this name, or looks at its page and does nothing. */
function openPhone(name: string | null, client = openClient(server.url)) {
  const project = {
    address: 'https://brenta-test.supabase.co',
    key: 'sb_publishable_test',
    server: server.url,
  };
  const pages: string[] = [];
  const services = {
    getCloudClient: () => client,
    telegramRequest: createTelegramRequest({ getCloudClient: () => client, project }),
    storage: memoryStorage(),
    async openLink(link: string) {
      const page = botAddress(project, link);
      pages.push(page);
      if (name) await answerBot(page, name);
    },
  };
  return { client, pages, services };
}

async function answerBot(page: string, name: string): Promise<string> {
  return (await fetch(page, { method: 'POST', body: new URLSearchParams({ name }) })).text();
}

const signal = () => new AbortController().signal;

test('whoever answers the bot is signed in, and can link it to no other account', async () => {
  const { client, services } = openPhone('anna');
  const announced: unknown[] = [];
  const onBeforeSession = async (...session: unknown[]) => {
    announced.push(session, (await client.auth.getSession()).data.session);
  };
  await connectTelegram({ owner: null, signal: signal(), onLink() {}, onBeforeSession }, services);
  const { user } = (await client.auth.getSession()).data.session ?? {};
  expect(announced).toEqual([[user?.email, true], null]);

  const other = await server.newPhone('Борис');
  let told = 0;
  const stop = watchTelegramStatus(() => {
    told += 1;
  });
  const link = (name: string) =>
    connectTelegram(
      { owner: other.id, signal: signal(), onLink() {} },
      openPhone(name, other.client).services,
    );
  await expect(link('anna')).rejects.toThrow('TELEGRAM_ALREADY_LINKED');
  expect(told).toBe(0);
  await link('boris');
  expect(told).toBe(1);
  stop();
});

test('whoever answers while the application is closed is signed in at the next start', async () => {
  const { client, services } = openPhone('later');
  const challenge = await services.telegramRequest('begin', { purpose: 'login' }, null);
  await services.openLink(challenge.url);
  await connectTelegram({ owner: null, signal: signal(), onLink() {} }, services, challenge);
  expect((await client.auth.getSession()).data.session).not.toBeNull();
  expect(await services.storage.keys()).toEqual([]);
});

test('whoever gives up is no longer waited for', async () => {
  const { pages, services } = openPhone(null);
  const controller = new AbortController();
  const onLink = () => setTimeout(() => controller.abort(), 100);
  const attempt = connectTelegram({ owner: null, signal: controller.signal, onLink }, services);
  await expect(attempt).rejects.toThrow('TELEGRAM_CANCELLED');
  let answer: string;
  do answer = await answerBot(pages[0] ?? '', 'anna');
  while (!answer.includes('никто не ждёт'));
});

test('a reply for somebody who is no longer signed in is not used', async () => {
  const { id, client } = await server.newPhone('Вера');
  const { telegramRequest } = openPhone(null, client).services;
  await expect(telegramRequest('status', {}, null)).rejects.toThrow('ACCOUNT_CHANGED');
  const send = globalThis.fetch;
  jest.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...request) => {
    const reply = await send(...request);
    await client.auth.signOut({ scope: 'local' });
    return reply;
  });
  await expect(telegramRequest('status', {}, id)).rejects.toThrow('ACCOUNT_CHANGED');
});

describe('waiting for the answer', () => {
  /** Each entry is what one question leads to. */
  const wait = async (answers: (object | Error)[], lasts = 60_000) => {
    let time = 0;
    let asked = 0;
    const waiting = waitForTelegram({
      challenge: { expiresAt: lasts },
      signal: signal(),
      now: () => time,
      pause: async (milliseconds) => {
        time += milliseconds;
      },
      async finish() {
        const answer = answers[asked] ?? { pending: true };
        asked += 1;
        if (answer instanceof Error) throw answer;
        return answer;
      },
    });
    const result = await waiting.catch((failure) => failure.message);
    return { result, asked, time };
  };

  test('outlives a lost connection, and a gateway that answers for the server', async () => {
    const done = { email: 'a@b.c' };
    const { telegramRequest } = openPhone(null).services;
    jest
      .spyOn(globalThis, 'fetch')
      .mockImplementationOnce(async () => new Response('<html>', { status: 502 }));
    const refusal = await telegramRequest('finish', { id: '', secret: '' }, null).catch((error) => error);
    const answers = [{ pending: true }, new TypeError('Failed to fetch'), refusal, done];
    expect(await wait(answers)).toEqual({ result: done, asked: 4, time: 8000 });
  });

  test('ends with a refusal, or with the challenge', async () => {
    expect(await wait([new Error('TELEGRAM_INVALID')])).toMatchObject({
      result: 'TELEGRAM_INVALID',
      asked: 1,
    });
    expect(await wait([], 3000)).toMatchObject({ result: 'TELEGRAM_EXPIRED', asked: 2 });
    expect(await wait([], 0)).toMatchObject({ result: 'TELEGRAM_EXPIRED', asked: 0 });
  });
});

const code = '0123456789abcdef'.repeat(2);

test.each([
  [`https://t.me/kerno_bot?start=a_${code}`, true],
  [`https://t.me/kerno_bot?start=a_${code.slice(1)}`, false],
  [`https://t.me/kerno_bot?start=a_${code.toUpperCase()}`, false],
  [`https://t.me/kerno_bot?start=a_${code}&next=1`, false],
  [`https://t.me.example.com/kerno_bot?start=a_${code}`, false],
  [`http://t.me/kerno_bot?start=a_${code}`, false],
])('%s opens the bot: %s', (link, opens) => {
  expect(isBotLink(link)).toBe(opens);
});

test('a real bot is opened itself, whatever server lies on the way to the project', () => {
  const link = `https://t.me/kerno_bot?start=a_${code}`;
  expect(botAddress({ server: 'https://cloud.example.com' }, link)).toBe(link);
});
