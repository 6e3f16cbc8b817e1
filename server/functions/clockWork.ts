import { withPair } from './pairs/changePair';
import { removeFiles } from './pairs/deletion';
import type { Services } from './services';

/**
 * Does what has fallen due in any pair, and tells the phones. Whoever runs the functions calls this every few
 * seconds. Reading a pair does its due work first, so nothing is lost or late when nobody called for a while.
 */
export async function clockWork(services: Services): Promise<void> {
  const due = await services.database.query<{ user_id: string }>(
    // Of whoever is alone nothing is due: there is nobody to hear of it.
    `SELECT min(user_id::text) AS user_id FROM pair_states
     JOIN pairs ON pairs.state_id = pair_states.id
     JOIN pair_members ON pair_members.pair_id = pairs.id
     WHERE due_at <= $1 GROUP BY pairs.id HAVING count(*) = 2`,
    [services.now()],
  );
  for (const { user_id: userId } of due) {
    try {
      await withPair(services, userId, async () => {});
    } catch (error) {
      // The others must not wait for what ails this pair.
      services.log(`The due work of a pair failed: ${error instanceof Error ? error.stack : error}`);
    }
  }
  await removeFiles(services);
}
