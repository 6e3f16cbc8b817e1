import type { Page } from 'playwright-core';
import type { Result } from '@/bench/run';
import type { Member } from '@/e2e/harness/pair';
import { press } from '@/e2e/harness/people';
import { field, openDialogue, write } from '@/e2e/steps/dialogue';
import { timePress, yardstick } from './presses';

const ROUNDS = 5;
const SEND = 'Отправить сообщение';

/** What a message costs whoever writes or gets it, in yardsticks. Of the rounds the least disturbed one counts. */
export async function timeMessages(phone: Page, partner: Member): Promise<Result[]> {
  const [shown, plain]: [number[], number[]] = [[], []];
  const tasks = { yardstick: [] as number[], sent: [] as number[], received: [] as number[] };
  await openDialogue(phone);
  // The first ones of a day are paid.
  await write(phone, 'Привет');
  await partner.say('Привет');
  for (let round = 0; round < ROUNDS; round += 1) {
    const text = `Скоро буду ${round}`;
    const row = `//*[@data-testid="dialogue-message"][contains(., "${text}")]`;
    await field(phone).fill(text);
    await phone.waitForTimeout(2000);
    plain.push(await yardstick(phone));
    shown.push(await timePress(phone, phone.getByRole('button', { name: SEND }), row));

    await phone.waitForTimeout(2000);
    await field(phone).fill('А потом');
    tasks.yardstick.push(await longestTask(phone, () => yardstick(phone)));
    tasks.received.push(await longestTask(phone, () => partner.say('Жду')));
    tasks.sent.push(await longestTask(phone, () => press(phone, SEND)));
  }
  const ratio = (times: number[], yardsticks: number[]) => Math.min(...times) / Math.min(...yardsticks);
  return [
    { name: 'a sent message until it shows', limit: 0.8, ratio: ratio(shown, plain) },
    {
      name: 'the longest task of a sent message',
      limit: 1.2,
      ratio: ratio(tasks.sent, tasks.yardstick),
    },
    {
      name: 'the longest task of a received message',
      limit: 1,
      ratio: ratio(tasks.received, tasks.yardstick),
    },
  ];
}

type Task = { name: string; pid: number; tid: number; ts: number; tdur?: number };

/** Of this page, while the work goes on and for a moment after. In processor time, since others want that as well. */
async function longestTask(phone: Page, work: () => Promise<unknown>): Promise<number> {
  const browser = phone.context().browser();
  await browser?.startTracing(phone, { categories: ['toplevel', 'blink.user_timing'] });
  await phone.evaluate(`performance.mark('measured')`);
  await work();
  await phone.waitForTimeout(2000);
  const { traceEvents }: { traceEvents: Task[] } = JSON.parse(`${await browser?.stopTracing()}`);
  const page = traceEvents.find(({ name }) => name === 'measured');
  const tasks = traceEvents.filter(
    ({ pid, tid, ts }) => page && pid === page.pid && tid === page.tid && ts > page.ts,
  );
  const longest = Math.max(...tasks.map(({ tdur = 0 }) => tdur / 1000));
  if (!(longest > 0)) throw new Error('The tasks are not being measured.');
  return longest;
}
