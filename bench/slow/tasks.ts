import type { Page } from 'playwright-core';

type Task = { name: string; pid: number; tid: number; ts: number; tdur?: number };

/** The page's longest task during the work and shortly after. In processor time, so that other processes don't count. */
export async function longestTask(phone: Page, work: () => Promise<unknown>): Promise<number> {
  const browser = phone.context().browser();
  await browser?.startTracing(phone, { categories: ['toplevel', 'blink.user_timing'] });
  await phone.evaluate(`performance.mark('measured')`);
  await work();
  await phone.waitForTimeout(2000);
  const { traceEvents }: { traceEvents: Task[] } = JSON.parse(`${await browser?.stopTracing()}`);
  const page = traceEvents.find(({ name }) => name === 'measured');
  const tasks = traceEvents.filter(
    ({ pid, tid, ts }) => page && pid === page.pid && tid === page.tid && ts > page.ts,
  );
  const longest = Math.max(...tasks.map(({ tdur = 0 }) => tdur / 1000));
  if (!(longest > 0)) throw new Error('The tasks are not being measured.');
  return longest;
}
