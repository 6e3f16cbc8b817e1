import type { Page } from 'playwright-core';
import { openDialogue } from '@/e2e/steps/dialogue';
import { median } from './median';
import { withOldPair } from './pairs/oldPair';
import type { Result } from './run';

const ROUNDS = 7;
const TABS = ['Игры', 'Наше', 'Активности'];

/** Checks that tabs which were visited before cost little while they are hidden, and show again at once. */
export function run(): Promise<Result[]> {
  return withOldPair(async ({ anna, boris }) => {
    // Two phones of the same person, so that both meet the same actions and the same load on the machine.
    const small = { viewport: { width: 360, height: 560 } };
    const [one, four] = [await anna.openPhone(small), await anna.openPhone(small)];
    for (const name of TABS) await four.getByRole('tab', { name }).click();
    await openDialogue(four);
    await four.keyboard.press('Escape');
    const clocks = [await workClock(one), await workClock(four)];
    await four.waitForTimeout(2000);

    const actions: Record<string, (round: number) => Promise<unknown>> = {
      'a message': (round) => boris.say(`Привет ${round}`),
      'a mood': (round) => boris.send({ type: 'MOOD', mood: round % 2 ? 'На нуле' : 'На подъёме' }),
    };
    const results: Result[] = [];
    for (const [name, act] of Object.entries(actions)) {
      const ratios: number[] = [];
      for (let round = 0; round < ROUNDS; round += 1) {
        for (const clock of clocks) await clock();
        await act(round);
        await four.waitForTimeout(1000);
        const [withOne = 0, withFour = 0] = await Promise.all(clocks.map((clock) => clock()));
        ratios.push(withFour / withOne);
      }
      results.push({ name: `${name}: four tabs visited / one`, ratio: median(ratios), limit: 1.5 });
    }

    await four.emulateMedia({ reducedMotion: 'no-preference' });
    return [...results, ...(await comeBack(four))];
  });
}

/**
 * Returns a function that tells how many seconds the page has worked since the last call of that function. Waiting for
 * a busy processor doesn't count.
 */
async function workClock(phone: Page) {
  const browser = await phone.context().newCDPSession(phone);
  await browser.send('Performance.enable', { timeDomain: 'threadTicks' });
  let last = 0;
  return async () => {
    const { metrics } = await browser.send('Performance.getMetrics');
    const before = last;
    last = metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN;
    return last - before;
  };
}

async function comeBack(phone: Page): Promise<Result[]> {
  // A text and not a function: a compiled function may call helpers that the page doesn't have.
  await phone.evaluate('void (window.left = {})');
  for (const name of TABS) {
    await phone.getByRole('tab', { name }).click();
    await phone.waitForTimeout(600);
    await phone.evaluate(`{
      let list = document.elementFromPoint(200, 250);
      while (getComputedStyle(list).overflowY !== 'auto') list = list.parentElement;
      list.scrollTop = 300;
      if (list.scrollTop === 0) throw new Error('"${name}" has nothing to scroll.');
      left['${name}'] = { list, top: list.scrollTop };
    }`);
    await phone.waitForTimeout(300);
  }
  const returns: { frames: number; strayed: number }[] = [];
  for (const name of TABS) {
    returns.push(
      await phone.evaluate(`new Promise((resolve) => {
        const { list, top } = left['${name}'];
        let frames = 0;
        document.querySelector('[role=tab][aria-label="${name}"]').click();
        requestAnimationFrame(function look() {
          frames += 1;
          if (!list.checkVisibility() && frames < 60) return requestAnimationFrame(look);
          const atOnce = Math.abs(list.scrollTop - top);
          setTimeout(() => resolve({ frames, strayed: Math.max(atOnce, Math.abs(list.scrollTop - top)) }), 600);
        });
      })`),
    );
  }
  const worst = (what: 'frames' | 'strayed') => Math.max(...returns.map((one) => one[what]));
  return [
    { name: 'frames until a visited tab is back', ratio: worst('frames'), limit: 1 },
    { name: 'points between where a tab was left and where it is back', ratio: worst('strayed'), limit: 0 },
  ];
}
