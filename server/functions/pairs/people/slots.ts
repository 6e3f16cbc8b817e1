import { withTimeZone } from '@/domain/base/localTime';
import { type Account, readAccount, type Stage } from '@/server/functions/accounts';
import { Outdated } from '@/server/functions/pairs/state/revisions';
import { newSharedState } from '@/server/functions/pairs/state/sharedState';
import { createState, loadState, type StoredState } from '@/server/functions/pairs/state/stateStore';
import type { Database, Services, Statement } from '@/server/functions/services';
import { type Place, type ReadPlace, setStage } from './places';

/** The single steps into a pair and out of it. `journey.ts` puts them together. */

/** Gives a person a pair of their own, unless they are in one. */
export async function ensurePair(services: Services, database: Database, userId: string): Promise<void> {
  // Two phones of one person may ask for it at the same time.
  await database.query('SELECT FROM profiles WHERE user_id = $1 FOR UPDATE', [userId]);
  const account = await readAccount(database, userId, services.now());
  if (account.membership) return;
  await enter(database, await createPair(database, account, 'open', services.now()), userId);
}

/** Makes an empty pair in which nobody is yet. */
export async function createPair(
  database: Database,
  { profile }: Account,
  stage: Stage,
  time: number,
): Promise<ReadPlace> {
  const pairId = crypto.randomUUID();
  const state = withTimeZone(profile.timezone, () => newSharedState(time));
  // A state needs its pair to exist, so the pair has its own id in place of the state's at first.
  await database.query('INSERT INTO pairs (id, state_id, created_at) VALUES ($1, $1, $2)', [pairId, time]);
  await database.query('INSERT INTO pair_revisions (pair_id, revision) VALUES ($1, $2)', [pairId, time]);
  const stateId = await createState(database, pairId, state, time);
  await database.query('UPDATE pairs SET state_id = $2 WHERE id = $1', [pairId, stateId]);
  await setStage(database, stateId, stage);
  const stored = (await loadState(database, stateId)) as StoredState;
  return { pairId, stateId, slot: 'me', stage, stored };
}

/** Puts somebody who is in no pair into a free slot of this one, which bears their name from now on. */
export async function enter(
  database: Database,
  { pairId, stateId, slot }: Place,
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
  await database.query(`UPDATE pair_states SET ${slot}_id = $2 WHERE id = $1`, [stateId, userId]);
  await database.query(...raisingMembers(pairId));
}

/** Takes somebody out of their pair. If nobody else is there, it waits for them. */
export async function leaveSlot(
  database: Database,
  { pairId, slot }: Place,
  userId: string,
  now: number,
): Promise<void> {
  await database.query('DELETE FROM pair_members WHERE user_id = $1', [userId]);
  // Without `holds_copies`, functions of earlier versions would delete what is here once its owner comes back.
  await database.query(
    `INSERT INTO pairs_put_aside (pair_id, user_id, slot, put_aside_at, holds_copies)
     SELECT $1, $2, $3, $4, false WHERE NOT EXISTS (SELECT FROM pair_members WHERE pair_id = $1)`,
    [pairId, userId, slot, now],
  );
  await database.query(...raisingMembers(pairId));
}

export const endInvitations = (database: Database, pairId: string) =>
  database.query('DELETE FROM invitations WHERE pair_id = $1', [pairId]);

/** Has whoever was about to leave asked again: see `membersRevision`. */
export const raisingMembers = (pairId: string): Statement => [
  'UPDATE pairs SET members_revision = members_revision + 1 WHERE id = $1',
  [pairId],
];
