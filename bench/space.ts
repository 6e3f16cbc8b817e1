import type { Page } from 'playwright-core';
import type { PairState } from '@/domain/records/pairState';
import { type Journey, withPhones } from '@/e2e/harness/journey';
import { reopen } from '@/e2e/harness/people';
import { albumPhotos } from '@/e2e/steps/album';
import { wish } from '@/features/space/wishes/testing/wish';
import { median } from './median';
import type { Result } from './run';

const ROUNDS = 5;

/** The tab that opens each page, and a text that shows once it is there. */
const pages = [
  { name: 'moments', tab: 'Наше', shown: '1 / 2' },
  { name: 'notes', tab: 'Заметки', shown: 'Заметка №' },
  { name: 'wishes', tab: 'Желания', shown: 'Желание №' },
];

/** "Наше" opens as fast after years as in the first month. */
export function run(): Promise<Result[]> {
  return withPhones(async (journey) => {
    const small = await phoneWith(journey, { photos: 20, entries: 20 });
    const large = await phoneWith(journey, { photos: 1000, entries: 150 });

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

async function phoneWith({ newPair }: Journey, { photos, entries }: { photos: number; entries: number }) {
  const numbers = Array.from({ length: entries }, (_, index) => index);
  const state = (empty: PairState): PairState => ({
    ...empty,
    memories: albumPhotos(photos),
    notes: numbers.map((n) => ({
      id: `note-${n}`,
      title: `Заметка № ${n}`,
      text: 'Хлеб\nЧай',
      color: '#403022',
    })),
    wishes: numbers.map((n) => wish({ id: `wish-${n}`, title: `Желание № ${n}`, imageKey: 'nature' })),
  });
  return (await newPair({ state })).anna.openPhone({ viewport: { width: 360, height: 640 } });
}

type Opening = { times: number[]; elements: number };

async function openSpace(phone: Page): Promise<Opening> {
  await reopen(phone);
  await phone.getByRole('tab', { name: 'Наше' }).waitFor();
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

/** From the press to the end of the first frame that has it. As text: the page lacks a compiled function's helpers. */
function timeToShow(phone: Page, tab: string, shown: string): Promise<number> {
  return phone.evaluate(`new Promise((resolve) => {
    const start = performance.now();
    document.querySelector('[role=tab][aria-label="${tab}"]').click();
    requestAnimationFrame(function look() {
      if (document.getElementById('root').textContent.includes('${shown}')) setTimeout(() => resolve(performance.now() - start));
      else requestAnimationFrame(look);
    });
  })`);
}
