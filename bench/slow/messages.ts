import type { Page } from 'playwright-core';
import type { Result } from '@/bench/run';
import type { Member } from '@/e2e/harness/pair';
import { field, openDialogue, write } from '@/e2e/steps/dialogue';
import { timePress, yardstick } from './presses';
import { longestTask } from './tasks';

const ROUNDS = 5;
const SEND = 'Отправить сообщение';
/**
 * How long a finger stays down, in ms. Without this pause, its coming and its leaving would be measured as one task.
 */
const TAP = 80;

/**
 * How long a message keeps the phone of its writer or its reader busy, as a multiple of `yardstick`. Of all rounds
 * the least disturbed one counts.
 */
export async function timeMessages(phone: Page, partner: Member): Promise<Result[]> {
  const [shown, plain]: [number[], number[]] = [[], []];
  const send = phone.getByRole('button', { name: SEND });
  const tasks = { yardstick: [] as number[], sent: [] as number[], received: [] as number[] };
  await openDialogue(phone);
  // The first message of a day also earns rubies. So both partners send one before anything is measured.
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
