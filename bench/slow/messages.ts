import type { Page } from 'playwright-core';
import type { Result } from '@/bench/run';
import type { Member } from '@/e2e/harness/pair';
import { field, openDialogue, write } from '@/e2e/steps/dialogue';
import { timePress, yardstick } from './presses';
import { longestTask } from './tasks';

const ROUNDS = 5;
const SEND = 'Отправить сообщение';
/** A finger stays down for so many milliseconds. Without that, both its ends and what they do make up one task. */
const TAP = 80;

/** What a message costs whoever writes or gets it, in yardsticks. Of the rounds the least disturbed one counts. */
export async function timeMessages(phone: Page, partner: Member): Promise<Result[]> {
  const [shown, plain]: [number[], number[]] = [[], []];
  const send = phone.getByRole('button', { name: SEND });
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
    shown.push(await timePress(phone, send, row));

    await phone.waitForTimeout(2000);
    await field(phone).fill('А потом');
    tasks.yardstick.push(await longestTask(phone, () => yardstick(phone)));
    tasks.received.push(await longestTask(phone, () => partner.say('Жду')));
    tasks.sent.push(await longestTask(phone, () => send.click({ delay: TAP })));
  }
  const ratio = (times: number[], yardsticks: number[]) => Math.min(...times) / Math.min(...yardsticks);
  return [
    { name: 'a sent message until it shows', limit: 0.8, ratio: ratio(shown, plain) },
    {
      name: 'the longest task of a sent message',
      limit: 0.7,
      ratio: ratio(tasks.sent, tasks.yardstick),
    },
    {
      name: 'the longest task of a received message',
      limit: 1,
      ratio: ratio(tasks.received, tasks.yardstick),
    },
  ];
}
