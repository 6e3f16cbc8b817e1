import type { Page } from 'playwright-core';
import { frameTimes } from '@/e2e/harness/frames';
import { withPhones } from '@/e2e/harness/journey';
import { press } from '@/e2e/harness/people';
import { swipeCard, takeCard } from '@/e2e/steps/cards';
import { median } from './median';
import type { Result } from './run';

/** Counts React's renders. React tells its developer tools of each one, and this stands in for those tools. */
const countRenders = `
  window.renders = 0;
  window.__REACT_DEVTOOLS_GLOBAL_HOOK__ = {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberRoot: () => { window.renders += 1; },
  }`;

/**
 * Notes in each frame which card is in front, and where. For this it changes the size of `probe` in each frame: the
 * browser reports that change only when all animations of the frame have moved the card.
 */
const watchFrontCard = `{
  const probe = document.body.appendChild(document.createElement('div'));
  probe.style.position = 'fixed';
  window.painted = [];
  new ResizeObserver(() => {
    const card = document.querySelector('[data-testid=activity-prompt-card] [data-testid=activity-front-card]');
    window.painted.push({ text: card.textContent, left: card.getBoundingClientRect().left });
  }).observe(probe);
  requestAnimationFrame(function next() {
    probe.style.width = probe.style.width === '1px' ? '2px' : '1px';
    requestAnimationFrame(next);
  });
}`;

type Painted = { text: string; left: number };

/**
 * Checks that a dragged card follows the finger smoothly, without a render by React, and that the next card lies ready
 * as soon as a swiped one has left.
 */
export function run(): Promise<Result[]> {
  return withPhones(
    async ({ openPhone }) => {
      const phone = await openPhone({ path: '/#cards', reducedMotion: 'no-preference' });
      await phone.addInitScript(countRenders);
      await phone.reload();
      await press(phone, 'Вперемешку');
      await phone.waitForTimeout(1500);
      if (!(await phone.evaluate('renders'))) throw new Error('The renders are not being counted.');

      const { frame, renders } = await drag(phone);
      return [
        { name: 'a frame of dragging a card / a 60th of a second', ratio: frame / (1000 / 60), limit: 1.1 },
        { name: 'renders while a card is dragged', ratio: renders, limit: 0 },
        { name: 'frames from a card having left to the next one', ratio: await handOver(phone), limit: 1 },
      ];
    },
    { build: 'gallery' },
  );
}

async function drag(phone: Page) {
  const averages: number[] = [];
  let renders = 0;
  for (let round = 0; round < 5; round += 1) {
    const { x, y } = await takeCard(phone);
    await phone.evaluate('renders = 0');
    const times = await frameTimes(phone, async () => {
      const start = performance.now();
      for (let time = 0; time < 1000; time = performance.now() - start) {
        await phone.mouse.move(x - 90 * (1 - Math.cos(time / 200)), y);
      }
    });
    renders += await phone.evaluate<number>('renders');
    averages.push(times.reduce((sum, time) => sum + time, 0) / times.length);
    await phone.mouse.move(x, y);
    await phone.mouse.up();
  }
  // Only that round counts which the rest of the machine has disturbed least.
  return { frame: Math.min(...averages), renders };
}

/** Counts the frames from the end of a swiped card's movement until the next card lies still. */
async function handOver(phone: Page): Promise<number> {
  await phone.evaluate(watchFrontCard);
  const counts: number[] = [];
  for (let step = 2; step <= 8; step += 1) {
    await phone.evaluate('painted = []');
    await swipeCard(phone);
    await phone.getByLabel(`Шаг ${step} из`).waitFor();
    await phone.waitForTimeout(300);
    const painted = await phone.evaluate<Painted[]>('painted');
    const last = painted.at(-1);
    const farthest = Math.min(...painted.map(({ left }) => left));
    const gone = painted.findIndex(({ left }) => left === farthest);
    counts.push(painted.findIndex(({ text, left }) => text === last?.text && left === last.left) - gone);
  }
  return median(counts);
}
