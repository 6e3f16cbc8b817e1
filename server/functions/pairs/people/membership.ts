import { withTimeZone } from '@/domain/base/localTime';
import type { Person } from '@/domain/records/pairState';
import { type Account, callerAccount } from '@/server/functions/accounts';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import { nextRevision, Outdated, raiseRevision } from '@/server/functions/pairs/state/revisions';
import { newSharedState, type SharedState } from '@/server/functions/pairs/state/sharedState';
import { changeState, createState, type StoredState } from '@/server/functions/pairs/state/stateStore';
import type { Database, Services } from '@/server/functions/services';
import { type Belongings, withoutBelongings } from './belongings';
import type { Members } from './luggage';
import { type Past, putAside, takeUp } from './pasts';

/**
 * Who is in which pair. A person whose set-up is done always has one. Whose a pair is, and where it lies while nobody is
 * in it, `pasts.ts` knows; what comes along with somebody who changes pairs, `luggage.ts`.
 */

// --- A pair of one

/** Gives a person a pair of their own, unless they have one. */
export async function ensurePair(services: Services, database: Database, userId: string): Promise<void> {
  // Two phones of one person may ask for it at the same time.
  await database.query('SELECT FROM profiles WHERE user_id = $1 FOR UPDATE', [userId]);
  const account = await callerAccount(database, userId, services.now());
  if (!account.membership) await createPair(services, database, { me: account }, (state) => state);
}

export async function createPair(
  { now }: Services,
  database: Database,
  members: Members & { me: Account },
  furnish: (state: SharedState) => SharedState,
): Promise<string> {
  const [time, pairId] = [now(), crypto.randomUUID()];
  const state = newState(members.me, time);
  await database.query('INSERT INTO pairs (id, state_id, created_at) VALUES ($1, $1, $2)', [pairId, time]);
  await database.query('INSERT INTO pair_revisions (pair_id, revision) VALUES ($1, $2)', [pairId, time]);
  const stateId = await createState(database, pairId, furnish(state), time);
  await database.query('UPDATE pairs SET state_id = $2 WHERE id = $1', [pairId, stateId]);
  for (const [slot, account] of Object.entries(members)) {
    await enter(database, { pairId, slot: slot as Person }, account.id);
  }
  return pairId;
}

const newState = ({ profile }: Account, now: number) =>
  withTimeZone(profile.timezone, () => newSharedState(now));

export async function enter(
  database: Database,
  { pairId, slot }: Pick<Past, 'pairId' | 'slot'>,
  userId: string,
) {
  const entered = await database.query(
    `INSERT INTO pair_members (pair_id, slot, user_id) VALUES ($1, $2, $3)
     ON CONFLICT DO NOTHING RETURNING slot`,
    [pairId, slot, userId],
  );
  // Another phone of theirs has accepted another invitation at the same time.
  if (entered.length === 0) throw new Outdated();
  await takeUp(database, pairId);
  await database.query(
    `UPDATE pair_states SET ${slot === 'me' ? 'me_id' : 'partner_id'} = $2 FROM pairs
     WHERE pairs.id = $1 AND pair_states.id = state_id`,
    [pairId, userId],
  );
  await countMembers(database, pairId);
}

const countMembers = (database: Database, pairId: string) =>
  database.query('UPDATE pairs SET members_revision = members_revision + 1 WHERE id = $1', [pairId]);

export async function leaveSlot(database: Database, userId: string, pairId: string) {
  await database.query('DELETE FROM pair_members WHERE user_id = $1', [userId]);
  await countMembers(database, pairId);
}

export const endInvitations = (database: Database, pairId: string) =>
  database.query('DELETE FROM invitations WHERE pair_id = $1', [pairId]);

export async function raise(database: Database, pairId: string, stored: StoredState, now: number) {
  const to = nextRevision(stored.revision, now);
  await raiseRevision(database, pairId, { from: stored.revision, to });
  stored.revision = to;
}

/**
 * Somebody who is alone goes elsewhere, and the pair waits for them.
 *
 * @param luggage what they take along
 * @param holdsCopies what they take along stays there as well, since the two may part as if they had never met
 */
export async function moveOut(
  database: Database,
  { account, membership, stored }: PairTurn,
  luggage: Belongings,
  now: number,
  { holdsCopies }: Required<Pick<Past, 'holdsCopies'>>,
): Promise<void> {
  if (!holdsCopies) {
    await changeState(database, stored, (state) => withoutBelongings(state, membership.slot, luggage.extent));
  }
  await leaveSlot(database, account.id, membership.pairId);
  await putAside(database, account.id, { ...membership, holdsCopies }, now);
}
