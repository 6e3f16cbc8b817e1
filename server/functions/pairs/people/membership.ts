import { withTimeZone } from '@/domain/base/localTime';
import type { Person } from '@/domain/records/pairState';
import { type Account, callerAccount } from '@/server/functions/accounts';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { Outdated } from '@/server/functions/pairs/state/revisions';
import { newSharedState, type SharedState } from '@/server/functions/pairs/state/sharedState';
import { changeState, createState } from '@/server/functions/pairs/state/stateStore';
import type { Database, Services } from '@/server/functions/services';
import { type Belongings, withoutBelongings } from './belongings';
import type { Past } from './pasts';

/** The single steps into a pair and out of it. `joining.ts` and `leaving.ts` put them together. */

export type Members = Partial<Record<Person, Account>>;

// --- Making a pair, and entering one

/** Gives a person a pair of their own, unless they are in one. */
export async function ensurePair(services: Services, database: Database, userId: string): Promise<void> {
  // Two phones of one person may ask for it at the same time.
  await database.query('SELECT FROM profiles WHERE user_id = $1 FOR UPDATE', [userId]);
  const account = await callerAccount(database, userId, services.now());
  if (!account.membership) await createPair(services, database, { me: account });
}

/**
 * Makes a pair with these people in it, who are in none. Answers its id.
 *
 * @param furnish adds what they have there from the beginning
 */
export async function createPair(
  { now }: Services,
  database: Database,
  members: Members & { me: Account },
  furnish = (state: SharedState) => state,
): Promise<string> {
  const [time, pairId] = [now(), crypto.randomUUID()];
  const state = withTimeZone(members.me.profile.timezone, () => newSharedState(time));
  // A state needs its pair to exist, so the pair has its own id in place of the state's at first.
  await database.query('INSERT INTO pairs (id, state_id, created_at) VALUES ($1, $1, $2)', [pairId, time]);
  await database.query('INSERT INTO pair_revisions (pair_id, revision) VALUES ($1, $2)', [pairId, time]);
  const stateId = await createState(database, pairId, furnish(state), time);
  await database.query('UPDATE pairs SET state_id = $2 WHERE id = $1', [pairId, stateId]);
  for (const [slot, account] of Object.entries(members)) {
    await enter(database, { pairId, slot: slot as Person }, account.id);
  }
  return pairId;
}

/**
 * Puts somebody who is in no pair into a free slot of this one. If the pair was kept for them since they left it, its
 * row in `pairs_put_aside` is deleted.
 */
export async function enter(
  database: Database,
  { pairId, slot }: Pick<Past, 'pairId' | 'slot'>,
  userId: string,
): Promise<void> {
  const entered = await database.query(
    `INSERT INTO pair_members (pair_id, slot, user_id) VALUES ($1, $2, $3)
     ON CONFLICT DO NOTHING RETURNING slot`,
    [pairId, slot, userId],
  );
  // Another phone of theirs has accepted another invitation at the same time.
  if (entered.length === 0) throw new Outdated();
  await database.query('DELETE FROM pairs_put_aside WHERE pair_id = $1', [pairId]);
  await database.query(
    `UPDATE pair_states SET ${slot === 'me' ? 'me_id' : 'partner_id'} = $2 FROM pairs
     WHERE pairs.id = $1 AND pair_states.id = state_id`,
    [pairId, userId],
  );
  await countMembers(database, pairId);
}

// --- Taking somebody out of a pair

/** Takes somebody out of their pair. After this they enter another one, unless their account is deleted. */
export async function leaveSlot(database: Database, userId: string, pairId: string): Promise<void> {
  await database.query('DELETE FROM pair_members WHERE user_id = $1', [userId]);
  await countMembers(database, pairId);
}

/** Takes somebody out of a pair in which they are alone. The pair is kept for them, so that they can go back to it. */
export async function putAside(
  database: Database,
  userId: string,
  { pairId, slot, holdsCopies }: Required<Pick<Past, 'pairId' | 'slot' | 'holdsCopies'>>,
  now: number,
): Promise<void> {
  await leaveSlot(database, userId, pairId);
  await database.query(
    'INSERT INTO pairs_put_aside (pair_id, user_id, slot, put_aside_at, holds_copies) VALUES ($1, $2, $3, $4, $5)',
    [pairId, userId, slot, now, holdsCopies],
  );
}

/**
 * Takes somebody out of a pair in which they are alone, and the `belongings` that they take along out of its state, so
 * that no copy stays there. The pair is kept for them.
 */
export async function moveOut(
  database: Database,
  { account, membership, stored }: PairTurn,
  belongings: Belongings,
  now: number,
): Promise<void> {
  const { slot } = membership;
  await changeState(database, stored, (state) => withoutBelongings(state, slot, belongings.extent));
  await putAside(database, account.id, { ...membership, holdsCopies: false }, now);
}

export const endInvitations = (database: Database, pairId: string) =>
  database.query('DELETE FROM invitations WHERE pair_id = $1', [pairId]);

/**
 * Notes that somebody has come or gone. If a member has just been told what leaving would cost them, they are asked
 * again, since it may cost something else now.
 */
const countMembers = (database: Database, pairId: string) =>
  database.query('UPDATE pairs SET members_revision = members_revision + 1 WHERE id = $1', [pairId]);
