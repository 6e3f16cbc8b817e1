import type { Page } from 'playwright-core';

/** How long each frame took that the page drew while `work` went on, in milliseconds. */
export async function frameTimes(page: Page, work: () => Promise<void>): Promise<number[]> {
  // As text, since the page has none of the helpers that a compiled function may call.
  await page.evaluate(`
    window.frameTimes = [];
    window.lastFrame = undefined;
    requestAnimationFrame(function next(time) {
      if (!window.frameTimes) return;
      if (window.lastFrame) window.frameTimes.push(time - window.lastFrame);
      window.lastFrame = time;
      requestAnimationFrame(next);
    })`);
  await work();
  return page.evaluate(`
    const times = window.frameTimes;
    window.frameTimes = undefined;
    times`);
}
