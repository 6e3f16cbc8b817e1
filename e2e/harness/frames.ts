import type { Page } from 'playwright-core';

/** How long each frame took that the page drew while `work` went on, in milliseconds. */
export async function frameTimes(page: Page, work: () => Promise<void>): Promise<number[]> {
  // A text and not a function: a compiled function may call helpers that the page doesn't have.
  await page.evaluate(`{
    const times = (window.frameTimes = []);
    let last;
    requestAnimationFrame(function next(time) {
      // The next measuring may have begun since the last frame, and has a loop of its own.
      if (window.frameTimes !== times) return;
      if (last) times.push(time - last);
      last = time;
      requestAnimationFrame(next);
    });
  }`);
  await work();
  return page.evaluate(`
    const times = window.frameTimes;
    window.frameTimes = undefined;
    times`);
}
