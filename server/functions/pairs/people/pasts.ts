import type { Person } from '@/domain/base/common';
import type { Membership } from '@/server/functions/accounts';
import { noneIfDamaged } from '@/server/functions/pairs/state/damage';
import { loadState, type StoredState } from '@/server/functions/pairs/state/stateStore';
import type { Database } from '@/server/functions/services';

/**
 * Whose is a past, and where does it lie while nobody uses it? Joining, leaving, coming back and deleting ask here.
 *
 * A pair is one past. It belongs to the two who have lived it, wherever each of them is now, or to the one who has been
 * alone in it; nobody else ever gets in. While neither is there it lies aside and waits for the one of them who has not
 * left it. So a person has one pair that they see, and maybe others that wait.
 */
export type Past = {
  pairId: string;
  slot: Person;
  stateId: string;
  /** What was made there has come along to somebody. Whoever comes back from a past brings it as it is by then. */
  holdsCopies?: boolean;
  /** Two have lived there. Otherwise one has talked, to themselves or to somebody who never answered. */
  isCommon?: boolean;
};

/** With what lies there. */
export type Place = Past & { stored: StoredState };

/** The columns of `pairs` and `pairs_put_aside` that a `Past` has. */
const pastColumns = 'pairs.id AS "pairId", slot, state_id AS "stateId", holds_copies AS "holdsCopies"';

/** Two have lived there. */
export const IS_COMMON = '(me_id IS NOT NULL AND partner_id IS NOT NULL AND lived_by IS NULL)';

/** Whether somebody is where two have lived, also if the other one has left or deleted their account since. */
export const isCommonPast = ({ companion, doneBy }: Pick<Membership, 'companion' | 'doneBy'>): boolean =>
  companion !== null && doneBy === null;

/** What two people have lived together, wherever it lies; the longest first, since earlier versions could begin several. */
export async function pastsOfTwo(database: Database, one: string, other: string): Promise<Past[]> {
  return database.query(
    `SELECT pairs.id AS "pairId", state_id AS "stateId", CASE WHEN me_id = $1 THEN 'me' ELSE 'partner' END AS slot
     FROM pair_states JOIN pairs ON state_id = pair_states.id
     WHERE ${IS_COMMON} AND ((me_id = $1 AND partner_id = $2) OR (me_id = $2 AND partner_id = $1))
     ORDER BY ${lengthOf('pair_states.id')} DESC`,
    [one, other],
  );
}

/**
 * Where somebody without a partner may be: the pair in which they are, if they are in one, and those that wait for them.
 * First comes the one in which they have lived most, so that nobody loses years to a friend who only looked in. What one has
 * said alone comes last.
 */
export async function pastsOf(database: Database, userId: string): Promise<Past[]> {
  return database.query(
    `SELECT ${pastColumns}, ${IS_COMMON} AS "isCommon"
     FROM (SELECT pair_id, slot, false AS holds_copies FROM pair_members WHERE user_id = $1
           UNION SELECT pair_id, slot, holds_copies FROM pairs_put_aside WHERE user_id = $1) own
     JOIN pairs ON pairs.id = own.pair_id JOIN pair_states ON pair_states.id = state_id
     ORDER BY "isCommon" DESC, ${lengthOf('pairs.state_id')} DESC, pairs.created_at`,
    [userId],
  );
}

/** The pair from which somebody has come to one whom they have only just met; none for who was there already. */
export async function pastBefore(
  database: Database,
  userId: string,
  metAt: number | null,
): Promise<Past | undefined> {
  const [past] = await database.query<Past>(
    `SELECT ${pastColumns} FROM pairs_put_aside JOIN pairs ON pairs.id = pair_id
     WHERE user_id = $1 AND put_aside_at = $2`,
    [userId, metAt],
  );
  return past;
}

/** Where somebody who is with another one now has talked to themselves. */
export async function homeOf(database: Database, userId: string): Promise<Place | undefined> {
  const pasts = await database.query<Past>(
    `SELECT ${pastColumns} FROM pairs_put_aside
     JOIN pairs ON pairs.id = pair_id JOIN pair_states ON pair_states.id = state_id
     WHERE user_id = $1 AND NOT ${IS_COMMON} ORDER BY put_aside_at DESC`,
    [userId],
  );
  return firstReadable(database, pasts);
}

/**
 * The first of these pasts that can be read.
 *
 * @param read those that are read already
 */
export async function firstReadable(
  database: Database,
  pasts: Past[],
  read: Place[] = [],
): Promise<Place | undefined> {
  for (const past of pasts) {
    const stored =
      read.find(({ pairId }) => pairId === past.pairId)?.stored ??
      (await loadState(database, past.stateId).catch(noneIfDamaged));
    if (stored) return { ...past, stored };
  }
  return undefined;
}

/** In messages: one photo or drawing has more characters than a month of talk. */
const lengthOf = (state: string) =>
  `(SELECT count(*) FROM messages WHERE messages.state_id = ${state} AND content <> '')`;

/** From now on nobody is in this pair, and it waits for the one who goes. */
export async function putAside(
  database: Database,
  userId: string,
  { pairId, slot, holdsCopies }: Required<Pick<Past, 'pairId' | 'slot' | 'holdsCopies'>>,
  now: number,
): Promise<void> {
  await database.query(
    'INSERT INTO pairs_put_aside (pair_id, user_id, slot, put_aside_at, holds_copies) VALUES ($1, $2, $3, $4, $5)',
    [pairId, userId, slot, now, holdsCopies],
  );
}

/** Somebody is in it again. */
export async function takeUp(database: Database, pairId: string): Promise<void> {
  await database.query('DELETE FROM pairs_put_aside WHERE pair_id = $1', [pairId]);
}

/** The pairs that nobody could ever see again without this person. Those that others see, or that wait for them, stay. */
export async function pastsLostWith(database: Database, userId: string): Promise<{ id: string }[]> {
  return database.query(
    `SELECT pair_id AS id FROM pairs_put_aside WHERE user_id = $1
     UNION SELECT pair_id FROM pair_members own WHERE user_id = $1
       AND NOT EXISTS (SELECT FROM pair_members WHERE pair_id = own.pair_id AND user_id <> $1)`,
    [userId],
  );
}
