import type { Monkey } from './moves';
import { behindTheScreens, type Sight } from './sight';

/** For so long after a request has had no answer, a notice may speak of that, in ms. */
const AFTERMATH = 5000;

/** It may go on for so long about saving what the server has, in ms. */
const SAVING = 10_000;

/** No alert, and a failure all the same, unless the steps say that somebody has deleted it. */
const missing = /недоступно/;

/** Listens to what the application says of its own work, and throws when that isn't so. */
export function createEar(monkey: Monkey) {
  const { phone } = monkey;
  let unansweredAt = 0;
  let savingSince: number | undefined;
  phone.on('requestfailed', (request) => {
    // What the phone itself has called off needs no answer.
    if (request.failure()?.errorText !== 'net::ERR_ABORTED') unansweredAt = Date.now();
  });

  return async ({ notice, saving }: Sight) => {
    const now = Date.now();
    if (monkey.trouble === 'without answers') unansweredAt = now;
    if (notice && (notice.isAlert || missing.test(notice.text)) && now - unansweredAt > AFTERMATH) {
      throw new Error(`The server has answered everything, and a notice says «${notice.text}»`);
    }
    savingSince = saving ? (savingSince ?? now) : undefined;
    if (savingSince === undefined || now - savingSince < SAVING) return;
    const { items } = await behindTheScreens(phone);
    if (items.length === 0) throw new Error('It says «Сохраняем…», and nothing is left to be saved.');
  };
}
