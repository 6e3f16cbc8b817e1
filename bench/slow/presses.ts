import type { CDPSession, Locator, Page } from 'playwright-core';
import type { Result } from '@/bench/run';

/** How many times slower than a developer's machine the phones of most couples are. */
const SLOWER = 4;
const ROUNDS = 5;

/** Something that a person presses, and what has to appear on the screen then. */
export type Press = {
  name: string;
  /** The longest time that may pass from the press until `shown` appears, as a multiple of `yardstick`. */
  limit: number;
  /** Comes before the first round, and gets past what a person sees only the first time. */
  once?: (phone: Page) => Promise<unknown>;
  /** Comes before each round, and opens the screen with the control. */
  before?: (phone: Page) => Promise<unknown>;
  press: (phone: Page) => Locator;
  /** What has to appear on the screen after the press: a CSS selector, or an XPath that begins with `//`. */
  shown: string;
  after?: (phone: Page) => Promise<unknown>;
};

export async function slowDown(phone: Page): Promise<CDPSession> {
  const browser = await phone.context().newCDPSession(phone);
  await browser.send('Emulation.setCPUThrottlingRate', { rate: SLOWER });
  return browser;
}

/**
 * How long it takes from each press until its `shown` has been painted, as a multiple of `yardstick`. The shortest time
 * of all rounds counts, since other work on the machine can only make times longer.
 */
export async function timePresses(phone: Page, presses: Press[]): Promise<Result[]> {
  const results: Result[] = [];
  for (const { name, limit, once, before, press, shown, after } of presses) {
    await once?.(phone);
    const [times, yardsticks]: [number[], number[]] = [[], []];
    for (let round = 0; round < ROUNDS; round += 1) {
      await before?.(phone);
      await calm(phone);
      yardsticks.push(await yardstick(phone));
      times.push(await timePress(phone, press(phone), shown));
      await calm(phone);
      await after?.(phone);
    }
    results.push({ name, limit, ratio: Math.min(...times) / Math.min(...yardsticks) });
  }
  return results;
}

/**
 * The time with which all others are compared, in ms: what the same page needs to make 2,000 plain boxes, lay them
 * out and remove them.
 */
export function yardstick(phone: Page): Promise<number> {
  // A text and not a function: a compiled function may call helpers that the page doesn't have.
  return phone.evaluate(`{
    const start = performance.now();
    const page = document.body.appendChild(document.createElement('div'));
    page.style.cssText = 'position: fixed; inset: 0; overflow: auto; visibility: hidden';
    for (let index = 0; index < 2000; index += 1) {
      const box = page.appendChild(document.createElement('div'));
      box.style.cssText = 'display: flex; padding: 4px; margin: 2px; border-radius: 8px';
      box.textContent = 'Коробка ' + index;
    }
    page.getBoundingClientRect();
    page.lastChild.getBoundingClientRect();
    page.remove();
    performance.now() - start;
  }`);
}

/** How many ms pass from the press on `control` to the end of the first frame that has `shown`. */
export async function timePress(phone: Page, control: Locator, shown: string): Promise<number> {
  await phone.evaluate(`{
    const shown = ${JSON.stringify(shown)};
    const sees = () => {
      const found = shown.startsWith('//')
        ? document.evaluate(shown, document, null, XPathResult.FIRST_ORDERED_NODE_TYPE).singleNodeValue
        : document.querySelector(shown);
      return found?.checkVisibility({ visibilityProperty: true });
    };
    if (sees()) throw new Error(shown + ' shows before anything is pressed.');
    addEventListener('click', () => {
      const start = performance.now();
      window.answered = new Promise((resolve) => requestAnimationFrame(function look() {
        if (sees()) setTimeout(() => resolve(performance.now() - start));
        else requestAnimationFrame(look);
      }));
    }, { capture: true, once: true });
  }`);
  await control.click();
  return phone.evaluate('window.answered');
}

/** Waits until nothing moves any more and the page has nothing left to do. */
async function calm(phone: Page) {
  await phone.waitForTimeout(700);
  await phone.evaluate('new Promise((resolve) => requestIdleCallback(() => resolve(), { timeout: 5000 }))');
}
