import { press } from '@/e2e/harness/people';
import { tapNotice } from '@/e2e/steps/notices';
import { median } from './median';
import { startAnew, withOldPair } from './pairs/oldPair';
import type { Result } from './run';

/**
 * Notes for each commit how many components have rendered. Parts that React has skipped keep their `child`, and aren't
 * searched.
 */
const countComponents = `
  const rendered = (fiber) => {
    let count = fiber.flags & 1;
    if (fiber.child !== fiber.alternate?.child) {
      for (let child = fiber.child; child; child = child.sibling) count += rendered(child);
    }
    return count;
  };
  window.commits = [];
  window.__REACT_DEVTOOLS_GLOBAL_HOOK__ = {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberRoot: (_, root) => commits.push(rendered(root.current)),
  }`;

/** Checks that each second of a game's minute timer makes React draw little else than the timer. */
export function run(): Promise<Result[]> {
  return withOldPair(async ({ anna }) => {
    const phone = await anna.openPhone();
    await phone.addInitScript(countComponents);
    await startAnew(phone);
    await tapNotice(phone, { gameId: 'alive' });
    await press(phone, 'Начать');
    await press(phone, 'Запустить минуту');

    const drawnBy = async (work: () => Promise<void>) => {
      await phone.evaluate('commits = []');
      await work();
      return (await phone.evaluate<number[]>('commits')).reduce((sum, count) => sum + count, 0);
    };
    const seconds: number[] = [];
    // In some of these seconds the application also draws ahead what will be needed later. The median leaves them
    // out.
    for (let left = 59; left > 48; left -= 1) {
      seconds.push(await drawnBy(() => phone.getByRole('timer').getByText(`0:${left}`).waitFor()));
    }
    const step = await drawnBy(() => press(phone, 'Дальше'));
    return [
      {
        name: 'components drawn by a second of the clock / by a new card',
        ratio: median(seconds) / step,
        limit: 0.15,
      },
    ];
  });
}
