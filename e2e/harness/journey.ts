import { existsSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { inspect } from 'node:util';
import { setFlagsFromString } from 'node:v8';
import type { Page } from 'playwright-core';
import { type BackEnd, type Line, openLine, startBackEnd } from './backEnd';
import { launchBrowser, launchProfile } from './browser';
import { moveClock, runHere } from './clock';
import { type Build, freshBuild } from './freshBuild';
import { newPair, type Pair, type PairOptions } from './pair';
import {
  install,
  newPhone,
  ofLostConnection,
  PATIENCE,
  type Phone,
  type PhoneOptions,
  prepare,
} from './phone';
import { watchProgress } from './progress';

const failuresFolder = 'dist/journeys';

export type Journey = Pick<BackEnd, 'newAccount' | 'mailedCode' | 'pushedNotices'> & {
  /** Puts the clock forward, for the back end and all phones. Timers don't run out by that. */
  passTime: (milliseconds: number) => Promise<void>;
  /** Opens the application on a phone of its own: nothing is shared but the back end. */
  openPhone: (options?: PhoneOptions) => Promise<Page>;
  /** Анна and Борис, each with a phone that shows the main screen. */
  openPair: (options?: PairOptions) => Promise<Pair & { hers: Page; his: Page }>;
  /** Анна and Борис without phones. Each of them can open some at any time, by `openPhone`. */
  newPair: (options?: PairOptions) => Promise<Pair>;
  /** Makes a connection that the journey can slow down or cut. `openPhone` takes it as the option `line`. */
  newLine: () => Promise<Line>;
  /**
   * Announces an error that the journey brings about on purpose. Any other one in a phone's console fails the
   * journey.
   */
  expectError: (pattern: RegExp) => void;
  /** Takes the picture `dist/shots/NAME.png`, for whoever wants to look at their work. */
  shot: (phone: Page, name: string) => Promise<void>;
};

type Walk<Result> = (journey: Journey) => Promise<Result>;
type Setting = {
  build?: Build;
  aiSelections?: boolean;
  aiExplanations?: boolean;
  /** How many minutes may pass without a step. */
  limit?: number;
};

/** One way through the running application, with a back end and phones that start out empty. */
export function journey(name: string, walk: Walk<void>, setting: Setting = {}) {
  // The server's database is WebAssembly. This flag keeps Node from optimising it, which takes longer than it saves
  // within a journey.
  setFlagsFromString('--liftoff-only');
  test(name, () => walkThrough(name, walk, { limit: 4, ...setting }));
}

/** A journey through the gallery of components, whose pages are paths like `/#buttons`. */
export const galleryJourney = (name: string, walk: Walk<void>) => journey(name, walk, { build: 'gallery' });

/**
 * Walks through the application outside a test, for a bench or a look at a screen. It makes a fresh build first, and
 * has no time limit by itself.
 */
export async function withPhones<Result>(walk: Walk<Result>, setting: Setting = {}): Promise<Result> {
  freshBuild(setting.build ?? 'web');
  return walkThrough('The walk', walk, setting);
}

async function walkThrough<Result>(
  name: string,
  walk: Walk<Result>,
  { build = 'web', aiSelections = false, aiExplanations, limit }: Setting,
): Promise<Result> {
  const webFolder = join('dist', build);
  if (!existsSync(join(webFolder, 'index.html'))) {
    throw new Error(`There is no build to walk through: run "npm run build:${build}" first.`);
  }
  const progress = limit ? watchProgress(limit) : undefined;
  const unlessItHangs = <Done>(work: Promise<Done>) =>
    progress ? Promise.race([work, progress.hangs]) : work;
  const phones: Phone[] = [];
  const serverLog: string[] = [];
  const expected: RegExp[] = [];
  const withoutExpected = ({ page, faults }: Phone): Phone => ({
    page,
    faults: faults.filter((fault) => !expected.some((pattern) => pattern.test(fault))),
  });
  const closing: (() => unknown)[] = [];
  let passed = 0;
  let opened = 0;
  try {
    const browser = await unlessItHangs(launchBrowser());
    closing.push(() => browser.close());
    const backEnd = await unlessItHangs(startBackEnd(webFolder, { aiSelections, aiExplanations }, serverLog));
    closing.push(backEnd.close);

    const openPhone: Journey['openPhone'] = async (options = {}) => {
      const { path = '/', line = backEnd, session, stored, keepsScripts, ...context } = options;
      const number = opened;
      opened += 1;
      const phone = await newPhone(
        keepsScripts ? launchProfile : (settings) => browser.newContext(settings),
        number,
        { ...context, logger: progress?.logger },
      );
      // With `keepsScripts`, a phone has a browser of its own. It is closed before the back end, which waits until all
      // connections have ended.
      if (keepsScripts) closing.unshift(() => phone.page.context().close());
      if (passed) await phone.page.addInitScript(moveClock(passed));
      phones.push(phone);
      if (session || stored) await prepare(phone.page, line.url, options);
      await phone.page.goto(line.url + path);
      return phone.page;
    };
    const newLine = async () => {
      const line = await openLine(backEnd.url, () => {
        expected.push(ofLostConnection);
      });
      closing.push(line.close);
      return line;
    };
    const passTime = async (milliseconds: number) => {
      passed += milliseconds;
      const script = moveClock(milliseconds);
      // The phones' clocks move before the server's: when the server notifies the phones, they have to know that their
      // token has run out.
      await Promise.all(phones.map(({ page }) => page.isClosed() || install(page, script)));
      runHere(script);
    };
    const around = { ...backEnd, openPhone, newLine, passTime };
    const walked = walk({
      ...around,
      newPair: (options) => newPair(around, options),
      openPair: async (options) => {
        const pair = await newPair(around, options);
        const [hers, his] = await Promise.all([pair.anna.openPhone(), pair.boris.openPhone()]);
        return { ...pair, hers, his };
      },
      expectError: (pattern) => expected.push(pattern),
      shot: async (phone, title) => void (await phone.screenshot({ path: `dist/shots/${title}.png` })),
    });
    const result = await unlessItHangs(walked);
    if (phones.some((phone) => withoutExpected(phone).faults.length > 0)) {
      throw new Error('The application reported errors: see below.');
    }
    return result;
  } catch (error) {
    // All in one text: some test reporters leave out an error's cause.
    const told = [
      inspect(error),
      ...(await describe(name, phones.map(withoutExpected))),
      ...serverLog.filter(isFailure),
    ];
    throw new Error(told.join('\n'));
  } finally {
    progress?.end();
    for (const close of closing) await close();
    runHere(moveClock(-passed));
  }
}

/** What each phone showed when the journey failed, and what went wrong there. */
async function describe(name: string, phones: Phone[]): Promise<string[]> {
  mkdirSync(failuresFolder, { recursive: true });
  const timeout = PATIENCE;
  const shown = phones.map(async ({ page, faults }, index) => {
    const path = join(failuresFolder, `${name.replace(/[^\p{L}\d]+/gu, '-')}-${index + 1}.png`);
    const [picture, text] = await Promise.all([
      page.screenshot({ path, timeout }).then(
        () => path,
        () => 'no picture',
      ),
      page
        .locator('body')
        .innerText({ timeout })
        .catch(() => ''),
    ]);
    return [
      `Phone ${index + 1} at ${page.url()} (${picture})`,
      `  text: ${JSON.stringify(text.slice(0, 600))}`,
      ...faults.map((fault) => `  fault: ${fault}`),
    ];
  });
  return (await Promise.all(shown)).flat();
}

const isFailure = (line: string) => line.startsWith('A request failed');
