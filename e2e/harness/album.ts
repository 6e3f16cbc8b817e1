import { createHash } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import type { Locator, Page } from 'playwright-core';

/** With `ALBUM=390x844` the phones of the journeys have this size, and each screen is kept as a picture, once. */
const size = process.env.ALBUM?.split('x').map(Number);
const folder = join('dist/album', process.env.ALBUM ?? '');
export const albumSize = size && { viewport: { width: size[0] ?? 0, height: size[1] ?? 0 } };

const story = basename(process.argv[1] ?? '').split('.')[0];
let count = 0;

/** What tells one screen from another: the words of the topmost layer, without digits. */
const words = `(() => {
  const shows = (element) => element.checkVisibility({ opacityProperty: true }) && !element.closest('[aria-hidden=true]');
  const top = [...document.querySelectorAll('[role=dialog]')].filter(shows).at(-1) ?? document.body;
  const telling = '[role=heading], [role=button], [role=alert], [role=tab][aria-selected=true], [role=textbox], textarea, input';
  return [...new Set([...top.querySelectorAll(telling), ...document.querySelectorAll('[aria-live], [role=alert]')]
    .filter(shows)
    .map((element) => (element.ariaLabel || element.innerText || element.placeholder || '') + (element.ariaDisabled ?? '')))]
    .join('|').replace(/\\d+/g, '');
})()`;

async function look(page: Page) {
  try {
    const key = createHash('sha1')
      .update(await page.evaluate<string>(words))
      .digest('hex')
      .slice(0, 12);
    mkdirSync(join(folder, 'seen'), { recursive: true });
    writeFileSync(join(folder, 'seen', key), '', { flag: 'wx' });
    await page.waitForFunction('[...document.images].every((image) => image.complete)', null, {
      timeout: 1000,
    });
    await page.screenshot({ path: join(folder, `${story}-${String(count++).padStart(3, '0')}.png`) });
  } catch {
    // Writing to `seen` fails when the album has this screen already. Or the page was closed before its picture was
    // taken.
  }
}

/**
 * Keeps a picture of the screen before each press, and whenever something has come for which the journey has waited.
 */
export function keepPictures(page: Page) {
  const locators = Object.getPrototypeOf(page.locator('body')) as Locator & { looks?: true };
  if (!size || locators.looks) return;
  const { click, waitFor } = locators;
  Object.assign(locators, {
    looks: true,
    async click(this: Locator, options?: Parameters<Locator['click']>[0]) {
      await click.call(this, { ...options, trial: true });
      await look(this.page());
      await click.call(this, options);
    },
    async waitFor(this: Locator, options?: Parameters<Locator['waitFor']>[0]) {
      await waitFor.call(this, options);
      await look(this.page());
    },
  });
}
