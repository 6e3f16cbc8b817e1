/*
 * A server runs as a process of its own on a fresh data folder, is killed while two phones send it
 * 1000 actions, and is started again on the same folder and port. `send` marks each sending whose
 * answer has come back. What `everything` reads from the restarted server is compared with these
 * marks, and once more after the phones have repeated their actions. `start` enters its processes
 * in `running`, from which the cleanup ends them before it removes the folder.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { rmSync } from 'node:fs';
import type { ChatMessage } from '@/domain/records/dialogue';
import { newDataFolder } from '@/server/testing/newDataFolder';
import { newPair, newPhone, type Phone } from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';
import { chatMessage } from '@/store/testing/pairState';

/**
 * The restarted server is kept in no variable of the test, so without this set nothing would end
 * it. Killing a process that has already ended does no harm.
 */
const running = new Set<ChildProcess>();
let dataFolder = '';
afterEach(() => {
  for (const server of running) server.kill('SIGKILL');
  rmSync(dataFolder, { recursive: true });
});

/** A server in a process of its own, so that it can be killed. */
async function start(port: number) {
  const settings = JSON.stringify({ port, host: '127.0.0.1', dataFolder });
  // The mails are for this test, everything else is for whoever looks into its failure.
  const work = `const { Hono } = require('hono');
    const log = (text) => (text.includes('@') ? console.log(text) : console.error(text));
    require('./server/local/server').startServer({ ...${settings}, log }, { app: new Hono() })
      .then(({ url }) => console.log(url));`;
  const server = spawn(process.execPath, ['--import', 'tsx', '-e', work], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  running.add(server);
  const log: string[] = [];
  server.stdout.on('data', (text) => log.push(String(text)));
  // The listener above was added first, so a chunk is already in `log` when `once` wakes this
  // loop. That listener goes on collecting afterwards, which is why the array itself is returned
  // and not a copy of its text.
  while (!/^http.*$/m.test(log.join(''))) await once(server.stdout, 'data');
  return { server, log, url: /^http.*$/m.exec(log.join(''))?.[0] ?? '' };
}

type Sending = { phone: Phone; id: string; action: StoreAction; confirmed: boolean };

test('killed in the middle of a thousand actions, it has kept all that it confirmed, and each of them once', async () => {
  dataFolder = await newDataFolder();
  const { server, url, log } = await start(0);
  const [anna, boris] = await newPair((nickname) => newPhone(url, log, nickname));
  const targets = Array.from({ length: 20 }, (_, index) => `target${index}`);
  for (const id of targets) await anna.send({ type: 'MESSAGE', message: chatMessage({ id }) });

  // Half of these are reactions: one that is carried out twice is gone again, so the test would notice it.
  const sendings = Array.from({ length: 500 }, (_, index): Sending[] => {
    // Index 27 gives message27 from `anna` and the emoji "27" from `boris` on target7, since 27 %
    // 20 is 7. No emoji comes twice, so two different sendings can't undo each other's reaction.
    const id = targets[index % targets.length] ?? '';
    const message = chatMessage({ id: `message${index}` });
    return [
      { phone: anna, id: `a${index}`, action: { type: 'MESSAGE', message }, confirmed: false },
      {
        phone: boris,
        id: `b${index}`,
        action: { type: 'MESSAGE_REACT', id, emoji: `${index}` },
        confirmed: false,
      },
    ];
  }).flat();
  let confirmed = 0;
  let highest = 0;
  const send = async (sending: Sending) => {
    const { revision } = await sending.phone.send(sending.action, sending.id);
    highest = Math.max(highest, revision);
    sending.confirmed = true;
    confirmed += 1;
    // Up to nine other sendings are under way at this moment, and they may be stored without an
    // answer or not stored at all. Answers that are already on their way can still raise the count
    // above 300.
    if (confirmed === 300) server.kill('SIGKILL');
  };
  await expect(inParallel(sendings, send)).rejects.toThrow();
  expect(confirmed).toBeLessThan(1000);

  await start(Number(new URL(url).port));
  const seen = await everything(anna);
  expect(seen.revision).toBeGreaterThanOrEqual(highest);
  const missing = sendings.filter((sending) => sending.confirmed && !seen.has(sending.action));
  expect(missing).toEqual([]);

  // Phones send again whatever wasn't confirmed, though some of it has arrived. A few confirmed ones come again, too.
  const again = sendings.filter(({ confirmed, id }) => !confirmed || id.endsWith('7'));
  // Each action goes out under the same id as the first time, so that the server can tell a
  // repetition from a new action.
  await inParallel(again, ({ phone, action, id }) => phone.send(action, id));
  const whole = await everything(boris);
  expect(sendings.filter(({ action }) => !whole.has(action))).toEqual([]);
  // 20 targets and 500 messages make 520. The reactions add no messages of their own.
  expect(whole.messages).toHaveLength(targets.length + 500);
});

/** Several at a time, in order; the first failure ends it. */
async function inParallel<Item>(items: Item[], work: (item: Item) => Promise<unknown>): Promise<void> {
  // A copy, because `shift` empties the list and the test still needs its sendings afterwards.
  const waiting = [...items];
  const next = async (): Promise<void> => {
    const item = waiting.shift();
    if (item === undefined) return;
    await work(item);
    await next();
  };
  // Ten chains share the list, and each takes its next item when its last one is done. Taking an
  // item is synchronous, so no two chains get the same one.
  await Promise.all(Array.from({ length: 10 }, next));
}

/** The whole dialogue, page by page. */
async function everything(phone: Phone) {
  const messages = new Map<string, ChatMessage>();
  let page = { ids: [] as string[], older: true };
  let revision = 0;
  while (page.older) {
    // The first request names no anchor. Each later one starts from the first id of the page
    // before and goes on towards older messages, until `older` is false.
    const chatScope = page.ids.length > 0 ? { anchor: page.ids[0], direction: 'older' } : {};
    const answer = await phone.call('state', { chatScope });
    for (const message of answer.state.messages) messages.set(message.id, message);
    page = answer.state.chatPage;
    revision = answer.revision;
  }
  const has = (action: StoreAction) => {
    if (action.type === 'MESSAGE') return messages.has(action.message.id);
    return (
      action.type === 'MESSAGE_REACT' &&
      Boolean(messages.get(action.id)?.reactions?.partner?.includes(action.emoji))
    );
  };
  return { messages: [...messages.values()], revision, has };
}
