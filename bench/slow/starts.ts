import type { Page } from 'playwright-core';
import { slowDown, yardstick } from './presses';

const ROUNDS = 5;

/** In kB: what comes over the line before or beside the first script. On a thin line that is most of the wait. */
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
 * What the page works from opening the application anew until a tab answers, in yardsticks. Work and not time: a busy
 * machine lets it wait, mostly for the storage. The phone is one that keeps its scripts.
 */
export async function laterStart(phone: Page): Promise<number> {
  const [starts, yardsticks]: [number[], number[]] = [[], []];
  for (let round = 0; round < ROUNDS; round += 1) {
    const page = await phone.context().newPage();
    const browser = await slowDown(page);
    await browser.send('Performance.enable', { timeDomain: 'threadTicks' });
    const worked = async () => {
      const { metrics } = await browser.send('Performance.getMetrics');
      return metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN;
    };
    await page.goto(phone.url(), { waitUntil: 'commit' });
    await page.evaluate(PRESS_TAB);
    starts.push(await worked());
    await page.waitForTimeout(2000);
    const before = await worked();
    await yardstick(page);
    yardsticks.push((await worked()) - before);
    await page.close();
  }
  await phone.close();
  return Math.min(...starts) / Math.min(...yardsticks);
}

const PRESS_TAB = `new Promise((answered) => {
  requestAnimationFrame(function look() {
    const tab = document.querySelector('[role=tab][aria-label^="Игры"]');
    if (tab?.ariaSelected === 'true') return answered();
    const { x = 0, y = 0, width = 0, height = 0 } = tab?.getBoundingClientRect() ?? {};
    if (tab?.contains(document.elementFromPoint(x + width / 2, y + height / 2))) tab.click();
    requestAnimationFrame(look);
  });
})`;
