import { strict as assert } from 'node:assert';
import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { PATIENCE } from './phone';

/** For what no locator can wait for, such as an element's position or the clipboard: tries until `check` succeeds. */
export async function eventually<Result>(check: () => Promise<Result>): Promise<Result> {
  for (const end = performance.now() + PATIENCE; ; await pause(30)) {
    try {
      return await check();
    } catch (error) {
      if (performance.now() > end) throw error;
    }
  }
}

/**
 * Waits until a script on the page answers something true. The page's content policy forbids `waitForFunction`, which
 * would do the same.
 */
export const comesTrue = (phone: Page, script: string): Promise<void> =>
  eventually(async () => assert(await phone.evaluate(script), script));
