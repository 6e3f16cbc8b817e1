import type { Page } from 'playwright-core';
import type { Pair } from '@/e2e/harness/pair';
import { press } from '@/e2e/harness/people';
import { median } from './median';
import { withOldPair } from './pairs/oldPair';
import type { Result } from './run';

const ROUNDS = 9;
/** In this many years, the made-up pair of `yearsTogether` answers a thousand cards. */
const YEARS = 2.5;
const TILE = 'Какой настрой?';

/** Checks that a collection opens as fast for a pair that has answered for years as for a new one. */
export function run(): Promise<Result[]> {
  return withOldPair(async (oldPair, { newPair }) => {
    const phoneOf = async ({ anna }: Pair) => {
      const phone = await anna.openPhone({ viewport: { width: 360, height: 740 } });
      // The intro of the category comes only the first time.
      await phone.getByRole('button', { name: TILE }).first().click();
      await press(phone, 'Показать');
      await press(phone, 'Закрыть');
      return phone;
    };
    const [fresh, seasoned] = [await phoneOf(await newPair()), await phoneOf(oldPair)];

    // In turns, so that both meet the same load on the machine.
    const few: number[] = [];
    const many: number[] = [];
    for (let round = 0; round < ROUNDS; round += 1) {
      few.push(await timeOpening(fresh));
      many.push(await timeOpening(seasoned));
    }
    return [
      {
        name: 'opening a collection: 1,000 answered cards / none',
        ratio: median(many) / median(few),
        limit: 1.5,
      },
    ];
  }, YEARS);
}

/**
 * How many ms pass from the press to the end of the frame that has the cards. The script is a text, since the page
 * has none of the helpers that a compiled function may call.
 */
async function timeOpening(phone: Page): Promise<number> {
  await phone.waitForTimeout(300);
  const time = await phone.evaluate<number>(`new Promise((resolve) => {
    const start = performance.now();
    document.querySelector('[role=button][aria-label^="${TILE}"]').click();
    requestAnimationFrame(function look() {
      if (document.querySelector('[data-testid=activity-collection-intro]')) setTimeout(() => resolve(performance.now() - start));
      else requestAnimationFrame(look);
    });
  })`);
  await press(phone, 'Закрыть');
  return time;
}
