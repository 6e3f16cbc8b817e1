/*
 * Drags two sheets of the built gallery up and down in a real browser and compares their average
 * frame time with a 60th of a second. Both share one page, so each sheet has to be closed again
 * before the next is opened.
 */
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { launchBrowser } from '@/e2e/harness/browser';
import { frameTimes } from '@/e2e/harness/frames';
import { freshBuild } from '@/e2e/harness/freshBuild';
import type { Result } from './run';

const gallery = 'http://gallery.test';

/** Checks that a sheet stays with the finger at 60 frames a second, whatever lies beneath it. */
export async function run(): Promise<Result[]> {
  freshBuild('gallery');
  const browser = await launchBrowser();
  try {
    const phone = await browser.newPage({ viewport: { width: 412, height: 915 } });
    // No server runs at this address: the browser's requests are answered from the build's folder.
    // The route has to stand before `goto`, or the first request would miss it.
    await phone.route(`${gallery}/**`, (route) => {
      const path = new URL(route.request().url()).pathname;
      return route.fulfill({ path: join('dist/gallery', path === '/' ? 'index.html' : path) });
    });
    await phone.goto(`${gallery}/#sheets`);
    const results: Result[] = [];
    for (const sheet of ['Меню', 'Список']) {
      const name = `a frame of dragging "${sheet}" over 200 rows / a 60th of a second`;
      results.push({ name, ratio: (await dragFrame(phone, sheet)) / (1000 / 60), limit: 1.1 });
    }
    return results;
  } finally {
    await browser.close();
  }
}

/** How long a frame takes on average while the sheet is dragged up and down. */
async function dragFrame(phone: Page, name: string): Promise<number> {
  await phone.getByRole('button', { name, exact: true }).click();
  const sheet = phone.getByTestId('bottom-sheet');
  await sheet.waitFor();
  await phone.waitForTimeout(1000);
  const handle = ((await sheet.boundingBox())?.y ?? 0) + 12;

  const averages: number[] = [];
  for (let round = 0; round < 5; round += 1) {
    await phone.mouse.move(200, handle);
    await phone.mouse.down();
    const times = await frameTimes(phone, async () => {
      const start = performance.now();
      for (let time = 0; time < 1000; time = performance.now() - start) {
        // The finger follows a cosine of the elapsed time, so slow mouse events don't slow the
        // drag. It starts at rest, is 300 pixels down after about 628 ms, and turns back.
        await phone.mouse.move(200, handle + 150 * (1 - Math.cos(time / 200)));
      }
    });
    averages.push(times.reduce((sum, time) => sum + time, 0) / times.length);
    // Back at the starting height, the finger rests before it lets go, so the release isn't a
    // flick and the next round finds the handle in the same place.
    await phone.mouse.move(200, handle);
    await phone.waitForTimeout(200);
    await phone.mouse.up();
    await phone.waitForTimeout(500);
  }
  await phone.keyboard.press('Escape');
  await sheet.waitFor({ state: 'detached' });
  // Only that round counts which the rest of the machine has disturbed least.
  return Math.min(...averages);
}
