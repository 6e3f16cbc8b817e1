import type { Page } from 'playwright-core';
import type { PairState } from '@/domain/records/pairState';
import { samplePicture } from '@/e2e/harness/files';
import { type Journey, withPhones } from '@/e2e/harness/journey';
import type { Pair } from '@/e2e/harness/pair';
import { reopen } from '@/e2e/harness/people';
import { PATIENCE } from '@/e2e/harness/phone';
import { yearsTogether } from './yearsTogether';

type OldPair = Pair & {
  /** The pair's state after all its years together, with the whole dialogue. */
  past: PairState;
};

/**
 * Runs `walk` with Анна and Борис, who have been together for `years`. Every file in their state is the same picture,
 * which the server really has.
 */
export function withOldPair<Result>(
  walk: (pair: OldPair, journey: Journey) => Promise<Result>,
  years = 2,
): Promise<Result> {
  // Made before the back end starts: it takes seconds, in which open connections would be closed.
  const lived = JSON.stringify(yearsTogether(years, Date.now()));
  return withPhones(async (journey) => {
    const pair = await journey.newPair();
    const picture = await pair.anna.upload(samplePicture());
    const past: PairState = JSON.parse(lived.replaceAll(/brenta-file:remote\/[\w.-]+/g, picture));
    await pair.anna.changeState(() => past);
    return walk({ ...pair, past }, journey);
  });
}

/**
 * Opens the application anew, and waits until its start is over: it shows the cached pair at once, and goes on to
 * fetch and store megabytes. That would be counted for whatever is measured next.
 */
export async function startAnew(phone: Page): Promise<void> {
  const fetched = phone.waitForEvent('requestfinished', {
    predicate: (request) => Boolean(request.postData()?.includes('"bootstrap"')),
    timeout: 4 * PATIENCE,
  });
  await Promise.all([fetched, reopen(phone)]);
  await phone.getByLabel('Профиль и участники').waitFor();
  await phone.waitForTimeout(500);
  await phone.evaluate('new Promise((resolve) => requestIdleCallback(() => resolve(), { timeout: 5000 }))');
}
