import type { Monkey } from './moves';
import { behindTheScreens, type Sight } from './sight';

/** How long after an unanswered request a notice may still tell of a failure, in ms. */
const AFTERMATH = 5000;

/** How long the application may say «Сохраняем…» when nothing is left to be saved, in ms. */
const SAVING = 10_000;

/**
 * A notice with this word reports a failure, though it isn't marked as an alert. When a run fails because of it, look
 * at the printed steps: if somebody had deleted the thing that was opened, the notice was right.
 */
const missing = /недоступно/;

/**
 * Reads what the application says about its own work. Throws when it tells of a failure though the server has answered
 * everything, or goes on saying «Сохраняем…» though nothing is left to be saved.
 */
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
