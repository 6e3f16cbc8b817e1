import type { Page } from 'playwright-core';
import { catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import { withPhones } from '@/e2e/harness/journey';
import { press } from '@/e2e/harness/people';
import { answeredSession } from '@/features/catalogue/browser/testing/answeredSession';
import { median } from './median';
import type { Result } from './run';

const ROUNDS = 9;
const HOUR = 3_600_000;
const TILE = 'Какой настрой?';

/** A collection opens as fast for a pair that has answered nearly everything as for a new one. */
export function run(): Promise<Result[]> {
  return withPhones(async ({ newPair }) => {
    const phoneWith = async (count: number) => {
      const scenarioSessions = catalogueMaterials.slice(0, count).map((material, index) => {
        const answers = { [material.id]: { me: 'Чай', partner: 'Кофе' } };
        return answeredSession(material, Date.now() - (count - index) * 8 * HOUR, { answers });
      });
      const { anna } = await newPair({ state: (state) => ({ ...state, scenarioSessions }) });
      const phone = await anna.openPhone({ viewport: { width: 360, height: 740 } });
      // The intro of the category comes only the first time.
      await phone.getByRole('button', { name: TILE }).first().click();
      await press(phone, 'Показать');
      await press(phone, 'Закрыть');
      return phone;
    };
    const [fresh, seasoned] = [await phoneWith(0), await phoneWith(1000)];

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
  });
}

/** From the press to the end of the frame that has the cards. As text: the page lacks a compiled function's helpers. */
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
