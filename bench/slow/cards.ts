import type { Page } from 'playwright-core';
import type { Result } from '@/bench/run';
import { press } from '@/e2e/harness/people';
import { swipeCard } from '@/e2e/steps/cards';
import { yardstick } from './presses';
import { longestTask } from './tasks';

const ROUNDS = 5;

/**
 * How long the screen stands still when a card has been swiped away and the next one comes to the front, as a
 * multiple of `yardstick`.
 */
export async function timeSwipes(phone: Page, collection: string): Promise<Result> {
  const [swipes, yardsticks]: [number[], number[]] = [[], []];
  await phone.getByRole('button', { name: collection }).first().click();
  // The collection's intro comes once in each run of the application.
  await press(phone, 'Показать');
  await press(phone, 'Начать');
  for (let round = 0; round < ROUNDS; round += 1) {
    await phone.waitForTimeout(2000);
    yardsticks.push(await longestTask(phone, () => yardstick(phone)));
    swipes.push(await longestTask(phone, () => swipeCard(phone)));
  }
  await press(phone, 'Закрыть');
  return {
    name: 'the longest task of a swiped card',
    limit: 0.6,
    ratio: Math.min(...swipes) / Math.min(...yardsticks),
  };
}
