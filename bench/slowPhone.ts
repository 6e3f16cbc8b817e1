import type { Page } from 'playwright-core';
import { median } from './median';
import { withOldPair } from './pairs/oldPair';
import type { Result } from './run';
import { timeSwipes } from './slow/cards';
import { dialogue } from './slow/dialogue';
import { timeMessages } from './slow/messages';
import { slowDown, timePresses } from './slow/presses';
import { COLLECTION, screens } from './slow/screens';
import { laterStart, wayIn } from './slow/starts';

const ROUNDS = 5;

const small = { viewport: { width: 360, height: 740 }, reducedMotion: 'no-preference' } as const;

/** What a person feels on a cheap phone, measured on a browser that is slowed down. */
export const run = async (): Promise<Result[]> => [...(await starts()), ...(await whileOpen())];

const starts = () =>
  withOldPair(async ({ anna }, { openPhone }) => [
    { name: 'kB that the way in waits for', ratio: await wayIn(await openPhone()), limit: 500 },
    {
      name: 'a later start until a tab answers',
      ratio: await laterStart(await anna.openPhone({ ...small, keepsScripts: true })),
      limit: 5.3,
    },
    {
      name: 'the same where the browser compiles the scripts anew',
      ratio: await laterStart(await anna.openPhone(small)),
      limit: 8.6,
    },
  ]);

const whileOpen = () =>
  withOldPair(async ({ anna, boris }) => {
    const phone = await anna.openPhone(small);
    await phone.waitForTimeout(5000);
    return [
      { name: 'share of its time that an untouched page works', ratio: await idleShare(phone), limit: 0.1 },
      ...(await timePresses(phone, [...screens, dialogue])),
      await timeSwipes(phone, COLLECTION),
      ...(await timeMessages(phone, boris)),
    ];
  });

async function idleShare(phone: Page): Promise<number> {
  const browser = await slowDown(phone);
  // Waiting for a busy processor doesn't count as work.
  await browser.send('Performance.enable', { timeDomain: 'threadTicks' });
  const clock = async () => {
    const { metrics } = await browser.send('Performance.getMetrics');
    const worked = metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN;
    return { worked: 1000 * worked, at: performance.now() };
  };
  const shares: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    const before = await clock();
    await phone.waitForTimeout(2000);
    const after = await clock();
    shares.push((after.worked - before.worked) / (after.at - before.at));
  }
  if (!(await phone.evaluate(`document.getAnimations().some(({ playState }) => playState === 'running')`))) {
    throw new Error('Nothing moves: the mascot should.');
  }
  return median(shares);
}
