import { type Membership, STAGE, type Stage } from '@/server/functions/accounts';
import { noneIfDamaged } from '@/server/functions/pairs/state/damage';
import { loadState, type StoredState } from '@/server/functions/pairs/state/stateStore';
import type { Database, Statement } from '@/server/functions/services';

/** Which pairs are whose, how far each has come (`Stage`), and which of them waits for somebody. */

/** Somebody's place in one of their pairs, also while they are in another one. */
export type Place = Pick<Membership, 'pairId' | 'stateId' | 'slot' | 'stage'>;

/** The same with the pair's state as it is stored. */
export type ReadPlace = Place & { stored: StoredState };

/** Whether it bears two names, but isn't a common past yet. Then it belongs to the host, who is "me". */
export const isHosts = ({ stage }: Pick<Membership, 'stage'>): boolean =>
  stage === 'met' || stage === 'me' || stage === 'partner';

export async function setStage(database: Database, stateId: string, stage: Stage): Promise<void> {
  await database.query(...settingStage(stateId, stage));
}

/** Also notes for functions of earlier versions (`had_visitor`) whether the next partner may come in. */
export const settingStage = (stateId: string, stage: Stage): Statement => [
  "UPDATE pair_states SET stage = $2, had_visitor = $2 <> 'open' WHERE id = $1",
  [stateId, stage],
];

// --- Finding somebody's pairs in the database

/** The columns of a `Place`, but for the slot. */
const PLACE = `pairs.id AS "pairId", state_id AS "stateId", ${STAGE} AS stage`;

/**
 * Counts messages and not characters: one photo or drawing has more characters than a month of talk. A deleted message
 * leaves a row without content for a while.
 */
const LENGTH = `(SELECT count(*) FROM messages WHERE messages.state_id = pair_states.id AND content <> '')`;

/**
 * The pairs that bear the names of these two people, with the slot that `one` has there. There is one at most, unless
 * earlier versions have begun several. Then the longest comes first.
 */
export const pairsOfTwo = (database: Database, one: string, other: string): Promise<Place[]> =>
  database.query(
    `SELECT ${PLACE}, CASE WHEN me_id = $1 THEN 'me' ELSE 'partner' END AS slot
     FROM pair_states JOIN pairs ON state_id = pair_states.id
     WHERE (me_id = $1 AND partner_id = $2) OR (me_id = $2 AND partner_id = $1)
     ORDER BY ${LENGTH} DESC`,
    [one, other],
  );

/**
 * Where somebody who is alone belongs: in the first of these pairs. That is the common past in which they were last, of
 * those that have stayed with them, so that nobody loses the life of today to an earlier one. One in which a friend only
 * looked in doesn't count, so that nobody loses years to it. The others follow: first the pasts, and of both kinds the
 * longest.
 *
 * @param present the pair in which they are alone now, if they may stay there
 */
export const homesOf = (database: Database, userId: string, present?: string): Promise<Place[]> =>
  database.query(
    `WITH homes AS (
       SELECT ${PLACE}, slot, until, created_at, ${STAGE} = 'common' AS is_past, ${LENGTH} AS length
       FROM (SELECT pair_id, slot, put_aside_at AS until FROM pairs_put_aside WHERE user_id = $1
             UNION SELECT pair_id, slot, 'infinity'::float8 FROM pair_members WHERE user_id = $1 AND pair_id = $2) own
       JOIN pairs ON pairs.id = own.pair_id JOIN pair_states ON pair_states.id = state_id)
     SELECT "pairId", "stateId", stage, slot
     FROM homes, (SELECT least(500, max(length) / 10.0) AS enough FROM homes WHERE is_past) pasts
     ORDER BY CASE WHEN is_past AND length >= enough THEN until END DESC NULLS LAST, is_past DESC, length DESC, created_at`,
    [userId, present ?? null],
  );

/**
 * The first of these pairs whose state isn't damaged.
 *
 * @param known pairs whose state is read already, and stays the same object
 */
export async function firstReadable(
  database: Database,
  places: Place[],
  known: ReadPlace[] = [],
): Promise<ReadPlace | undefined> {
  for (const place of places) {
    const stored =
      known.find(({ pairId }) => pairId === place.pairId)?.stored ??
      (await loadState(database, place.stateId).catch(noneIfDamaged));
    if (stored) return { ...place, stored };
  }
  return undefined;
}

/** The ids of the pairs that only this person can see, now or later. They are of no use once the account is deleted. */
export async function pairsLostWith(database: Database, userId: string): Promise<string[]> {
  const lost = await database.query<{ id: string }>(
    `SELECT pair_id AS id FROM pairs_put_aside WHERE user_id = $1
     UNION SELECT pair_id FROM pair_members own WHERE user_id = $1
       AND NOT EXISTS (SELECT FROM pair_members WHERE pair_id = own.pair_id AND user_id <> $1)`,
    [userId],
  );
  return lost.map(({ id }) => id);
}
