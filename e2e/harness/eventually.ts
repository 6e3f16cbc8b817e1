import { setTimeout as pause } from 'node:timers/promises';
import { PATIENCE } from './phone';

/** For what no locator can wait for, such as a place or the clipboard: tries until `check` doesn't throw. */
export async function eventually<Result>(check: () => Promise<Result>): Promise<Result> {
  for (const end = performance.now() + PATIENCE; ; await pause(30)) {
    try {
      return await check();
    } catch (error) {
      if (performance.now() > end) throw error;
    }
  }
}
