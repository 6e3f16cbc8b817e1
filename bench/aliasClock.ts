/*
 * Plays a minute of a game in a browser page and compares two counts of drawn components: the
 * median of the commits in six idle seconds, and the sum of those that follow one guessed word. A
 * script put into the page appends a number to `window.commits` for each commit, and that list is
 * emptied before both measurements.
 */
import { press } from '@/e2e/harness/people';
import { tapNotice } from '@/e2e/steps/notices';
import { median } from './median';
import { startAnew, withOldPair } from './pairs/oldPair';
import type { Result } from './run';

/** Notes how many components each commit has drawn, the way React's developer tools find them. */
const countDrawn = `{
  const PERFORMED_WORK = 1;
  const drawn = (fiber) => {
    let count = fiber.flags & PERFORMED_WORK;
    if (fiber.child === fiber.alternate?.child) return count;
    for (let child = fiber.child; child; child = child.sibling) count += drawn(child);
    return count;
  };
  window.commits = [];
  window.__REACT_DEVTOOLS_GLOBAL_HOOK__ = {
    supportsFiber: true,
    inject: () => 1,
    onCommitFiberRoot: (_, root) => window.commits.push(drawn(root.current)),
  };
}`;

const SECONDS = 6;

/** Checks that a tick of the game's clock has React draw little else than the clock. */
export function run(): Promise<Result[]> {
  return withOldPair(async ({ anna }) => {
    await anna.send({ type: 'TABLE_GAME_START', id: 'game', gameId: 'alias', mode: 'one-device' });
    const phone = await anna.openPhone();
    // An init script runs only on later page loads, and React looks for the hook while it loads,
    // so this has to come before the new start.
    await phone.addInitScript(countDrawn);
    await startAnew(phone);
    await phone.getByRole('tab', { name: 'Игры' }).click();
    await tapNotice(phone, { gameId: 'alias', targetId: 'table-game:game' });
    await press(phone, 'Начать минуту');
    await phone.waitForTimeout(1500);

    await phone.evaluate('commits = []');
    await phone.waitForTimeout(SECONDS * 1000);
    const ticks = (await phone.evaluate<number[]>('commits')).filter(Boolean);
    // At least five counts must come from six seconds, which leaves room for a tick at the edge.
    // Without this check an empty list would have the median 0 and look perfect.
    if (ticks.length < SECONDS - 1) throw new Error('The ticks are not being counted.');

    await phone.evaluate('commits = []');
    await press(phone, 'Угадано +1');
    await phone.getByLabel('Анна – счёт: 1').waitFor();
    // One press may lead to several commits, so they are added up.
    const word = (await phone.evaluate<number[]>('commits')).reduce((sum, count) => sum + count, 0);
    const name = 'components drawn by a tick of the clock / by a new word';
    return [{ name, ratio: median(ticks) / word, limit: 0.03 }];
  });
}
