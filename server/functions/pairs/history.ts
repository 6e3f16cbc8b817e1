import type { Database, Services } from '@/server/functions/services';
import { readPair } from './changePair';
import { reading } from './stateStore';

/** Who has lived where. A pair keeps every state that it has had, with the people who used it. */

type Members = Awaited<ReturnType<typeof readPair>>;

/** Of the pairs in which two people are now, the one in which they have lived together, for the longest if in both. */
export async function pairWithHistory(
  database: Database,
  one: Members,
  other: Members,
): Promise<string | undefined> {
  const pairs = [one, other].flatMap(({ turn }) => turn?.membership.pairId ?? []);
  const [row] = await database.query<{ pair_id: string }>(
    `SELECT pair_id FROM pair_states
     WHERE pair_id = ANY($1::uuid[]) AND ((me_id = $2 AND partner_id = $3) OR (me_id = $3 AND partner_id = $2))
     ORDER BY (SELECT count(*) FROM messages WHERE state_id = pair_states.id) DESC LIMIT 1`,
    [pairs, one.account.id, other.account.id],
  );
  return row?.pair_id;
}

/** Whether there has ever been a second one, also one who has left or deleted their account since. */
export async function hadPartner(database: Database, pairId: string): Promise<boolean> {
  const states = await database.query(
    'SELECT 1 FROM pair_states WHERE pair_id = $1 AND me_id IS NOT NULL AND partner_id IS NOT NULL',
    [pairId],
  );
  return states.length > 0;
}

/**
 * What would not come along if these two became a pair: the talk that somebody had with themselves, or the whole
 * history with somebody else.
 */
export async function staysBehind(
  services: Services,
  userId: string,
  invitedBy: string,
): Promise<'talk' | 'history' | undefined> {
  const { database } = services;
  const [invited, inviting] = [await readPair(services, userId), await readPair(services, invitedBy)];
  if (!invited.turn) return undefined;
  const { stored, membership } = invited.turn;
  if ((await pairWithHistory(database, invited, inviting)) === membership.pairId) return undefined;
  if (await hadPartner(database, membership.pairId)) return 'history';
  const wrote = await reading(database, stored, () => {
    const { messages, scenarioSessions } = stored.state;
    return messages.some(({ from }) => from === membership.slot) || scenarioSessions.length > 0;
  });
  return wrote ? 'talk' : undefined;
}
