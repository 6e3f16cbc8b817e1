import { existsSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as pause } from 'node:timers/promises';
import type { Browser, BrowserContextOptions, Page } from 'playwright-core';
import { type BackEnd, type Line, openLine, startBackEnd } from './backEnd';
import { launchBrowser } from './browser';

const failuresFolder = 'dist/journeys';
const takesPictures = Boolean(process.env.PICTURES);
const minutes = 60_000;

export type Journey = Pick<BackEnd, 'newAccount' | 'mailedCode' | 'passTime'> & {
  /** Opens the application on a phone of its own: nothing is shared but the back end. */
  openPhone: (options?: BrowserContextOptions & { path?: string; line?: Line }) => Promise<Page>;
  /** A connection for a phone that is going to lose it. */
  newLine: () => Promise<Line>;
  /** Errors in a phone's console end a journey, but for those that it brings about on purpose. */
  expectError: (pattern: RegExp) => void;
  /** Takes the picture `docs/NAME.png`, only when they are asked for: `npm run pictures`. */
  picture: (phone: Page, name: string) => Promise<void>;
};

type Phone = { page: Page; errors: string[] };

/** The same through the gallery of components: its pages are paths like `/#buttons`. */
export const galleryJourney: typeof journey = (name, walk) => journey(name, walk, 'gallery');

/** One way through the running application, with a back end and phones that start out empty. */
export function journey(name: string, walk: (journey: Journey) => Promise<void>, build = 'web') {
  test(name, { timeout: 5 * minutes }, async (t) => {
    const webFolder = join('dist', build);
    if (!existsSync(join(webFolder, 'index.html'))) {
      throw new Error(`There is no build to walk through: run "npm run build:${build}" first.`);
    }
    const browser = await launchBrowser();
    t.after(() => browser.close());
    const backEnd = await startBackEnd(webFolder);
    t.after(backEnd.close);

    const phones: Phone[] = [];
    const expected: RegExp[] = [];
    try {
      const walked = walk({
        ...backEnd,
        openPhone: async ({ path = '/', line = backEnd, ...options } = {}) => {
          const phone = await newPhone(browser, options);
          phones.push(phone);
          await phone.page.goto(line.url + path);
          return phone.page;
        },
        newLine: async () => {
          const line = await openLine(backEnd.url);
          t.after(line.close);
          expected.push(/net::ERR_|Failed to fetch|^WebSocket connection/);
          return line;
        },
        expectError: (pattern) => expected.push(pattern),
        picture: async (phone, title) => {
          if (takesPictures) await phone.screenshot({ path: `docs/${title}.png` });
        },
      });
      // Before the runner's own limit, which would end the journey without a word on where it stood.
      await Promise.race([walked, expire(4 * minutes)]);
      const unexpected = phones
        .flatMap((phone) => phone.errors)
        .filter((error) => !expected.some((pattern) => pattern.test(error)));
      if (unexpected.length > 0) throw new Error('The application reported errors in its console.');
    } catch (error) {
      throw new Error(await describe(name, phones), { cause: error });
    }
  });
}

async function newPhone(browser: Browser, options: BrowserContextOptions): Promise<Phone> {
  const context = await browser.newContext({
    viewport: { width: 412, height: 915 },
    deviceScaleFactor: takesPictures ? 2 : 1,
    locale: 'ru-RU',
    timezoneId: 'Europe/Moscow',
    // Changes of the page are immediate then.
    reducedMotion: 'reduce',
    permissions: ['clipboard-read', 'clipboard-write', 'notifications'],
    ...options,
  });
  context.setDefaultTimeout(15_000);
  const page = await context.newPage();
  const errors: string[] = [];
  page.on('pageerror', (error) => errors.push(error.stack ?? error.message));
  page.on('console', (message) => {
    if (message.type() === 'error') errors.push(`${message.text()} (${message.location().url})`);
  });
  return { page, errors };
}

/** What each phone showed when the journey failed, for a reader who may have nothing but the log. */
async function describe(name: string, phones: Phone[]): Promise<string> {
  mkdirSync(failuresFolder, { recursive: true });
  const lines = [`"${name}" failed. The cause stands below; the phones showed:`];
  for (const [index, { page, errors }] of phones.entries()) {
    const path = join(failuresFolder, `${name.replace(/[^\p{L}\d]+/gu, '-')}-${index + 1}.png`);
    const picture = await page.screenshot({ path, timeout: 5000 }).then(
      () => path,
      () => 'no picture',
    );
    const text = await page
      .locator('body')
      .innerText({ timeout: 1000 })
      .catch(() => '');
    lines.push(`  phone ${index + 1} at ${page.url()} (${picture})`);
    lines.push(`    text: ${JSON.stringify(text.slice(0, 600))}`);
    for (const error of errors) lines.push(`    console: ${error}`);
  }
  return lines.join('\n');
}

async function expire(time: number): Promise<never> {
  await pause(time, undefined, { ref: false });
  throw new Error(`It took longer than ${time / minutes} minutes.`);
}
