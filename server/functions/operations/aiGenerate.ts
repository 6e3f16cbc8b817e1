import { writeCards } from '@/server/functions/ai/cardWriter';
import {
  addCards,
  checkDailyLimit,
  checkWanted,
  newestSelection,
  orderCards,
  readAs,
} from '@/server/functions/ai/pairCards';
import type { Operation } from '@/server/functions/operation';
import { planChange, storeChange } from '@/server/functions/pairs/changePair';
import { Refusal } from '@/server/functions/refusal';
import { requestIdIn } from '@/server/functions/requestBody';
import type { Database } from '@/server/functions/services';
import { snapshot } from '@/server/functions/snapshot';
import { countTry } from '@/server/functions/tries';
import { withOwnPair } from './state';

/** What an outside writer is asked for costs money, also when nothing comes of it. */
const ORDERS_A_DAY = { limit: 10, period: 24 * 60 * 60_000 };

/**
 * Makes a new selection for the pair. A phone repeats its request until it has got one: the same id never
 * makes a second selection, and may be tried again after a failure.
 */
export const aiGenerate: Operation = async (call) => {
  const { services, caller, body } = call;
  const done = [caller.id, `ai:${requestIdIn(body)}`];

  const ordered = await withOwnPair(call, async (_, turn) => {
    if (await isDone(services.database, done)) return null;
    const { pairId } = turn.membership;
    const wanted = await readAs(services, turn, (state) => {
      checkWanted(state);
      const known = newestSelection(state);
      // The partner has asked a moment earlier, and a selection is for two. Older phones don't say what they know.
      if (typeof body.known === 'number' && known > body.known) return null;
      checkDailyLimit(state, services.now());
      return { order: orderCards(state), known };
    });
    if (!wanted) return null;
    const limits = { ...ORDERS_A_DAY, now: services.now() };
    if (services.settings.aiWriter && !(await countTry(services.database, `ai:${pairId}`, limits))) {
      throw new Refusal('AI_DAILY_LIMIT');
    }
    return wanted;
  });
  // The pair goes on writing meanwhile.
  const written = ordered && { ...ordered, drafts: await writeCards(ordered.order, services.settings) };

  return withOwnPair(call, async (account, turn) => {
    if (!written || (await isDone(services.database, done))) {
      return { snapshot: await snapshot(services, account, turn) };
    }
    const planned = await planChange(services, turn, (current) => {
      checkWanted(current);
      // Both have asked at the same moment, and a selection is for two.
      if (newestSelection(current) > written.known) return current;
      return addCards(current, written.order, written.drafts, services.now());
    });
    const after = await storeChange(services, turn, planned, [
      ['INSERT INTO applied_operations (user_id, operation_id) VALUES ($1, $2)', done],
    ]);
    return { snapshot: await snapshot(services, account, after) };
  });
};

async function isDone(database: Database, done: string[]): Promise<boolean> {
  const rows = await database.query(
    'SELECT 1 FROM applied_operations WHERE user_id = $1 AND operation_id = $2',
    done,
  );
  return rows.length > 0;
}
