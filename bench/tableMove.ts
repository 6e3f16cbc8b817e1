import { press } from '@/e2e/harness/people';
import { tapNotice } from '@/e2e/steps/notices';
import { withOldPair } from './pairs/oldPair';
import type { Result } from './run';

/** Presses a cell, and counts the frames up to the first one that has its mark. */
const framesToMark = (cell: number) => `new Promise((resolve) => {
  const button = document.querySelector('[aria-label="Клетка ${cell} · пусто"]');
  let frames = 0;
  button.click();
  requestAnimationFrame(function next() {
    frames += 1;
    if (button.firstElementChild?.getBoundingClientRect().width > 0 || frames > 600) resolve(frames);
    else requestAnimationFrame(next);
  });
})`;

/** Checks that a move shows on the phone of its player without waiting for the server or the storage. */
export function run(): Promise<Result[]> {
  return withOldPair(async ({ anna, boris }) => {
    const lively = { reducedMotion: 'no-preference' } as const;
    const [hers, his] = await Promise.all([anna.openPhone(lively), boris.openPhone(lively)]);
    await anna.send({ type: 'TABLE_GAME_START', id: 'match', gameId: 'tic-tac-toe', mode: 'two-devices' });
    for (const phone of [hers, his])
      await tapNotice(phone, { gameId: 'tic-tac-toe', targetId: 'table-game:match' });

    const frames: number[] = [];
    for (const [turn, cell] of [1, 2, 3, 5, 4, 6, 8, 7, 9].entries()) {
      const phone = turn % 2 ? his : hers;
      await phone.getByRole('heading', { name: 'Твой ход' }).waitFor();
      frames.push(await phone.evaluate<number>(framesToMark(cell)));
    }
    await press(hers, 'Закончить игру');
    return [
      {
        name: 'frames from a move in tic-tac-toe to its mark, at worst',
        ratio: Math.max(...frames),
        limit: 1,
      },
    ];
  });
}
