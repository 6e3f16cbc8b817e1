import { setTimeout as pause } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { PATIENCE } from '@/e2e/harness/phone';
import { look } from './sight';

/** The answer that leaves a running game. The back key only opens and closes the question. */
const agreeing = 'Выйти из игры';

/** Presses the back key until the first tab shows. */
export async function findWayOut({ phone, tell }: { phone: Page; tell: (what: string) => void }) {
  tell('goes back all the way');
  const end = Date.now() + PATIENCE;
  for (let presses = 0; ; presses += 1) {
    const { home, controls, place } = await look(phone);
    if (home) return;
    if (presses > 20 && Date.now() > end) {
      const offered = controls.map(({ name }) => name).join(' | ');
      throw new Error(`The back key does not lead out of «${place}», which offers: ${offered}`);
    }
    const agree = controls.find(({ name }) => name === agreeing);
    if (agree) await phone.mouse.click(agree.x, agree.y);
    else await phone.keyboard.press('Escape');
    // The pauses get longer, so that the question whether to leave a game has time to open.
    await pause(Math.min(50 * presses, 1000));
  }
}
