import type { Page } from 'playwright-core';
import { median } from './median';
import { startAnew, withOldPair } from './pairs/oldPair';
import type { Result } from './run';

const ROUNDS = 5;

const pages = [
  { name: 'moments', tab: 'Наше', shown: '//*[@data-testid="story-card"]' },
  { name: 'notes', tab: 'Заметки', shown: '//*[starts-with(text(), "Заметка №")]' },
  { name: 'wishes', tab: 'Желания', shown: '//*[starts-with(text(), "Желание №")]' },
];

/** Checks that "Наше" opens as fast after years as in the first month. */
export function run(): Promise<Result[]> {
  return withOldPair(async ({ anna, past }, { newPair }) => {
    const [memories, notes, wishes] = [
      past.memories.slice(0, 20),
      past.notes.slice(0, 20),
      past.wishes.slice(0, 20),
    ];
    const young = await newPair({ state: (state) => ({ ...state, memories, notes, wishes }) });
    const viewport = { width: 360, height: 640 };
    const [small, large] = [await young.anna.openPhone({ viewport }), await anna.openPhone({ viewport })];

    // In turns, so that both meet the same load on the machine.
    const rounds: Record<'few' | 'many', Opening>[] = [];
    for (let round = 0; round < ROUNDS; round += 1) {
      rounds.push({ few: await openSpace(small), many: await openSpace(large) });
    }
    const ratio = (measure: (opening: Opening) => number) =>
      median(rounds.map(({ many }) => measure(many))) / median(rounds.map(({ few }) => measure(few)));
    return [
      ...pages.map(({ name }, page) => ({
        name: `opening the ${name}: 1,000 photos, 150 notes and wishes / 20`,
        ratio: ratio(({ times }) => times[page] ?? Number.NaN),
        limit: 2,
      })),
      {
        name: 'elements mounted in the timeline: 1,000 photos / 20',
        ratio: ratio(({ elements }) => elements),
        limit: 1.1,
      },
    ];
  });
}

type Opening = { times: number[]; elements: number };

async function openSpace(phone: Page): Promise<Opening> {
  await startAnew(phone);
  const opening: Opening = { times: [], elements: 0 };
  for (const { name, tab, shown } of pages) {
    await phone.waitForTimeout(500);
    opening.times.push(await timeToShow(phone, tab, shown));
    if (name !== 'moments') continue;
    // The list goes on drawing what lies just below the window.
    await phone.waitForTimeout(1000);
    opening.elements = await phone.getByTestId('moments-timeline').locator('*').count();
  }
  await phone.getByRole('tab', { name: 'Моменты' }).click();
  return opening;
}

/**
 * How many ms pass from the press to the end of the first frame that has `shown`. The script is a text, since the
 * page has none of the helpers that a compiled function may call.
 */
function timeToShow(phone: Page, tab: string, shown: string): Promise<number> {
  return phone.evaluate(`new Promise((resolve) => {
    const start = performance.now();
    document.querySelector('[role=tab][aria-label="${tab}"]').click();
    requestAnimationFrame(function look() {
      if (document.evaluate('boolean(${shown})', document).booleanValue) setTimeout(() => resolve(performance.now() - start));
      else requestAnimationFrame(look);
    });
  })`);
}
