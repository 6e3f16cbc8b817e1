import type { Person } from '@/domain/base/common';
import type { Membership } from '@/server/functions/accounts';
import { noneIfDamaged } from '@/server/functions/pairs/state/damage';
import { loadState, type StoredState } from '@/server/functions/pairs/state/stateStore';
import type { Database } from '@/server/functions/services';

/**
 * Which pairs are whose. Each pair is one past, of one of two kinds:
 *
 * - **A common past** belongs to two people who have both said or done something there. It stays theirs, wherever they
 *   are now.
 * - **An own dialogue** belongs to one person, who is alone there.
 *
 * Everybody is in one pair at a time. Where one of two leaves, the other one stays. When somebody who is alone goes to
 * another pair, theirs is put aside: nobody is in it, and it waits for them. `docs/pairs.md`, "Whose is a past", tells
 * this by an example.
 */
export type Past = {
  pairId: string;
  /** The slot of the person whose pairs were looked up. */
  slot: Person;
  stateId: string;
  isCommon?: boolean;
  /**
   * Somebody who was alone here has met a partner, and all that they had made here was copied into the pair with that
   * partner. Once both have said or done something in that pair, what is stored here is outdated.
   */
  holdsCopies?: boolean;
};

/** One of somebody's pairs, with its state as it is stored. */
export type Place = Past & { stored: StoredState };

// --- Whether a pair is the common past of two people

/**
 * Whether somebody is in a common past. `doneBy` is null once both people have said or done something in the pair. It
 * stays a common past when the partner leaves or deletes their account.
 */
export const isCommonPast = ({ companion, doneBy }: Pick<Membership, 'companion' | 'doneBy'>): boolean =>
  companion !== null && doneBy === null;

/** The same as a condition on `pair_states`. */
export const IS_COMMON = '(me_id IS NOT NULL AND partner_id IS NOT NULL AND lived_by IS NULL)';

// --- Finding somebody's pairs in the database

const pastColumns = 'pairs.id AS "pairId", slot, state_id AS "stateId", holds_copies AS "holdsCopies"';

/**
 * Counts messages and not characters: one photo or drawing has more characters than a month of talk. A deleted message
 * leaves a row without content for a while.
 */
const lengthOf = (stateId: string) =>
  `(SELECT count(*) FROM messages WHERE messages.state_id = ${stateId} AND content <> '')`;

/**
 * The pairs in which these two people have both said or done something, with the slot that `one` has there. Usually
 * there is one at most. Earlier versions could begin several, so the longest comes first.
 */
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
 * The pairs to which somebody without a partner can go: the one in which they are, if there is any, and those that are
 * kept for them. First come the pairs that they had with a partner, then those in which they were alone. Of both kinds
 * the longest comes first, so that a short talk with a friend doesn't take the place of years with a partner.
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

/**
 * People without a partner are in a pair, too. This is the one that somebody left when they met their partner, at
 * `metAt`, if the two have only just met. Undefined for a host who has stayed in theirs, where the guest came.
 */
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

/**
 * The pair in which somebody was alone, and which is kept for them while they are in another pair. If earlier versions
 * have made several, it is the one in which they were last.
 */
export async function waitingDialogueOf(database: Database, userId: string): Promise<Place | undefined> {
  const pasts = await database.query<Past>(
    `SELECT ${pastColumns} FROM pairs_put_aside
     JOIN pairs ON pairs.id = pair_id JOIN pair_states ON pair_states.id = state_id
     WHERE user_id = $1 AND NOT ${IS_COMMON} ORDER BY put_aside_at DESC`,
    [userId],
  );
  return firstReadable(database, pasts);
}

/**
 * The first of these pairs whose state isn't damaged.
 *
 * @param known pairs whose state is read already. It isn't read again, and stays the same object
 */
export async function firstReadable(
  database: Database,
  pasts: Past[],
  known: Place[] = [],
): Promise<Place | undefined> {
  for (const past of pasts) {
    const stored =
      known.find(({ pairId }) => pairId === past.pairId)?.stored ??
      (await loadState(database, past.stateId).catch(noneIfDamaged));
    if (stored) return { ...past, stored };
  }
  return undefined;
}

/** The ids of the pairs that only this person can see, now or later. They are of no use once the account is deleted. */
export async function pastsLostWith(database: Database, userId: string): Promise<string[]> {
  const lost = await database.query<{ id: string }>(
    `SELECT pair_id AS id FROM pairs_put_aside WHERE user_id = $1
     UNION SELECT pair_id FROM pair_members own WHERE user_id = $1
       AND NOT EXISTS (SELECT FROM pair_members WHERE pair_id = own.pair_id AND user_id <> $1)`,
    [userId],
  );
  return lost.map(({ id }) => id);
}
