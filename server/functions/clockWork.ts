import { withPair } from './pairs/changePair';
import { removeFiles } from './pairs/deletion';
import type { Services } from './services';

/** Pairs in a batch. Notices leave after each: an instance may be ended in the middle. The next call goes on. */
const AT_ONCE = 100;

type Due = { id: string; due_at: number; user_id: string };

/**
 * Does what has fallen due in any pair, and tells the phones. Whoever runs the functions calls this every few
 * seconds. Reading a pair does its due work first, so nothing is lost or late when nobody called for a while.
 *
 * @param tell sends the notices that there are so far
 */
export async function clockWork(services: Services, tell = () => {}): Promise<void> {
  const now = services.now();
  let last: Pick<Due, 'id' | 'due_at'> = { id: '00000000-0000-0000-0000-000000000000', due_at: -1 };
  for (;;) {
    // Each pair once, also those whose work fails or isn't done with one turn.
    const due: Due[] = await services.database.query<Due>(
      `SELECT pair_states.id, due_at, user_id FROM pair_states
       JOIN pairs ON pairs.id = pair_states.pair_id AND pairs.state_id = pair_states.id
       -- Of whoever is alone nothing is due: there is nobody to hear of it.
       CROSS JOIN LATERAL (
         SELECT min(user_id::text) AS user_id FROM pair_members WHERE pair_id = pairs.id HAVING count(*) = 2) member
       WHERE due_at <= $1 AND (due_at, pair_states.id) > ($2::bigint, $3::uuid)
       ORDER BY due_at, pair_states.id LIMIT ${AT_ONCE}`,
      [now, last.due_at, last.id],
    );
    for (const { user_id: userId } of due) {
      try {
        await withPair(services, userId, async () => {});
      } catch (error) {
        // One pair's failure must not hold up the others.
        services.log(`The due work of a pair failed: ${error instanceof Error ? error.stack : error}`);
      }
    }
    tell();
    if (due.length < AT_ONCE) break;
    last = due.at(-1) ?? last;
  }
  await removeFiles(services);
}
