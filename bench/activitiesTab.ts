import type { Page } from 'playwright-core';
import { frameTimes } from '@/e2e/harness/frames';
import { median } from './median';
import { withOldPair } from './pairs/oldPair';
import type { Result } from './run';

/** The properties that React has given each card. A card that is drawn again gets a new object. */
const cardProperties = `[...document.querySelectorAll('[data-testid=catalogue] [role=button]')]
  .filter((card) => !card.ariaLabel.startsWith('Все: '))
  .map((card) => card[Object.keys(card).find((key) => key.startsWith('__reactProps'))])`;

/**
 * Checks that «Активности», the first tab, scrolls smoothly, and that its cards aren't drawn again when something else
 * happens in the pair, such as a message.
 */
export function run(): Promise<Result[]> {
  return withOldPair(async ({ anna, boris }) => {
    // Once a mood is set, the cards are ranked by it.
    await anna.send({ type: 'MOOD', mood: 'На подъёме' });
    const phone = await anna.openPhone({ reducedMotion: 'no-preference' });
    await phone.waitForTimeout(1500);

    const byMessage = await cardsDrawnBy(phone, async () => {
      await boris.say('Привет');
      await phone.getByRole('tab', { name: /непрочитанных/ }).waitFor();
    });
    const byMood = await cardsDrawnBy(phone, () => boris.send({ type: 'MOOD', mood: 'На нуле' }));
    if (byMood === 0) throw new Error('The cards that are drawn again are not being counted.');

    return [
      {
        name: 'a frame of scrolling the activities / a 60th of a second',
        ratio: (await scroll(phone)) / (1000 / 60),
        limit: 1.1,
      },
      { name: 'collection cards drawn again for a message', ratio: byMessage, limit: 0 },
    ];
  });
}

async function cardsDrawnBy(phone: Page, work: () => Promise<void>): Promise<number> {
  await phone.evaluate(`void (window.drawn = new Set(${cardProperties}))`);
  await work();
  await phone.waitForTimeout(1500);
  return phone.evaluate(`${cardProperties}.filter((properties) => !drawn.has(properties)).length`);
}

/** Scrolls down and up again by the wheel. Answers how long a frame takes, in ms. */
async function scroll(phone: Page): Promise<number> {
  const averages: number[] = [];
  await phone.mouse.move(200, 400);
  for (let round = 0; round < 6; round += 1) {
    const times = await frameTimes(phone, async () => {
      for (let step = 0; step < 30; step += 1) await phone.mouse.wheel(0, round % 2 === 0 ? 16 : -16);
    });
    averages.push(times.reduce((sum, time) => sum + time, 0) / times.length);
  }
  return median(averages);
}
