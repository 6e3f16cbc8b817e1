import type { Page } from 'playwright-core';
import { median } from '@/bench/median';
import { slowDown, yardstick } from './presses';

const ROUNDS = 7;
const FIRST = 2;

/** How many kB are fetched before the first script has arrived. On a slow connection, they take up most of the wait. */
export async function wayIn(phone: Page): Promise<number> {
  await phone.getByRole('button', { name: 'Начать' }).waitFor();
  const size = await phone.evaluate<number>(`(() => {
    const files = performance.getEntriesByType('resource');
    const script = files.find(({ name }) => /\\/index-\\w+\\.js$/.test(name));
    return files.filter(({ startTime }) => startTime < script.responseEnd)
      .reduce((sum, { encodedBodySize }) => sum + encodedBodySize, 0);
  })()`);
  if (!size) throw new Error('The files are not being counted.');
  return size / 1000;
}

/**
 * How long it takes from opening the application anew until a tab answers, as a multiple of `yardstick`. The first
 * starts aren't counted, since the browser still compiles the scripts in them.
 */
export async function laterStart(phone: Page): Promise<number> {
  const [starts, yardsticks]: [number[], number[]] = [[], []];
  for (let round = 0; round < FIRST + ROUNDS; round += 1) {
    const page = await phone.context().newPage();
    await slowDown(page);
    await page.goto(phone.url(), { waitUntil: 'commit' });
    const answered = await page.evaluate<number>(PRESS_TAB);
    await page.waitForTimeout(2000);
    if (round >= FIRST) {
      starts.push(answered);
      yardsticks.push(await yardstick(page));
    }
    await page.close();
  }
  await phone.close();
  return median(starts) / Math.min(...yardsticks);
}

const PRESS_TAB = `new Promise((answered) => {
  requestAnimationFrame(function look() {
    const tab = document.querySelector('[role=tab][aria-label^="Игры"]');
    if (tab?.ariaSelected === 'true') return answered(performance.now());
    const { x = 0, y = 0, width = 0, height = 0 } = tab?.getBoundingClientRect() ?? {};
    if (tab?.contains(document.elementFromPoint(x + width / 2, y + height / 2))) tab.click();
    requestAnimationFrame(look);
  });
})`;
