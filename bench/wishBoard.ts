import type { Page } from 'playwright-core';
import { frameTimes } from '@/e2e/harness/frames';
import { boardPlacement, type Point } from '@/store/wishes/boardGeometry';
import { withOldPair } from './pairs/oldPair';
import type { Result } from './run';

/** Checks that whatever is dragged on a full board stays with the finger at 60 frames a second. */
export function run(): Promise<Result[]> {
  return withOldPair(async ({ anna, past: { wishes } }) => {
    const wishBoard = wishes
      .slice(0, 30)
      .map(({ id }, index) => ({ wishId: id, ...boardPlacement(index), rotation: 3 * index - 45 }));
    await anna.changeState((state) => ({ ...state, wishBoard }));
    const phone = await anna.openPhone();
    await phone.getByRole('tab', { name: 'Наше' }).click();
    await phone.getByRole('tab', { name: 'Желания' }).click();
    // Wait until the list beneath the board has been drawn to its end.
    await phone
      .getByRole('button', { name: /Желание / })
      .nth(wishes.length - 1)
      .waitFor({ state: 'attached' });
    await phone.getByRole('button', { name: 'Доска желаний' }).click();
    await phone.getByRole('slider').first().waitFor();

    const grips = {
      'a cover': { x: 206, y: 260 },
      'the board': { x: 206, y: 700 },
      'out of the strip': { x: 60, y: 860 },
    };
    const results: Result[] = [];
    for (const [what, grip] of Object.entries(grips)) {
      const name = `a frame of dragging ${what}, 30 of 150 wishes placed / a 60th of a second`;
      results.push({ name, ratio: (await dragFrame(phone, grip)) / (1000 / 60), limit: 1.1 });
    }
    return results;
  });
}

/**
 * How many ms a frame takes on average while a finger drags from this point. Only the fastest round counts, since other
 * work on the machine can only make frames longer.
 */
async function dragFrame(phone: Page, { x, y }: Point): Promise<number> {
  const picture = () => phone.screenshot({ clip: { x: 0, y: 80, width: 412, height: 700 } });
  await phone.mouse.move(x, y);
  await phone.mouse.down();
  const before = await picture();
  await phone.mouse.move(x, y - 150, { steps: 5 });
  if (before.equals(await picture())) throw new Error(`Nothing follows a finger at ${x}, ${y}.`);

  const averages: number[] = [];
  for (let round = 0; round < 5; round += 1) {
    const times = await frameTimes(phone, async () => {
      const start = performance.now();
      for (let time = 0; time < 1000; time = performance.now() - start) {
        await phone.mouse.move(x + 40 * Math.sin(time / 150), y - 75 * (1 + Math.cos(time / 150)));
      }
    });
    averages.push(times.reduce((sum, time) => sum + time, 0) / times.length);
  }
  await phone.mouse.move(x, y);
  await phone.mouse.up();
  return Math.min(...averages);
}
