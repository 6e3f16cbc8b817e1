import type { Account } from '@/server/functions/accounts';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import type { Database, Services } from '@/server/functions/services';
import { leavePair } from './leaving';
import { pairsLostWith } from './places';
import { deleteStrandedEntries } from './strandedEntries';

/**
 * Deletes an account with all that only this person can see. What a partner still has stays, with the pictures in it.
 * Files that nobody can see any more are noted in `files_to_remove`, and `removeFiles` has the storage remove them
 * after the transaction.
 *
 * @param turn with a state that no other request uses, since it is changed here. None for somebody who has no pair or
 * has got out of a damaged one
 */
export async function deleteAccount(
  services: Services,
  database: Database,
  { id: userId }: Account,
  turn: PairTurn | null,
): Promise<void> {
  if (turn) await leavePair(services, database, turn, true);
  const lost = await pairsLostWith(database, userId);
  await deleteStrandedEntries(database, userId, lost, services.now());
  // After this, no other file of theirs can get into `media`, and so none is missed below.
  await database.query('DELETE FROM users WHERE id = $1', [userId]);
  const paths = await filesLostWith(database, userId, lost);

  await database.query(
    `WITH lost AS (DELETE FROM media WHERE path = ANY($1::text[]) RETURNING path, created_at)
     INSERT INTO files_to_remove (path, user_id, open_until) SELECT path, $2, created_at + $3::bigint FROM lost`,
    [paths, userId, UPLOAD_LIFETIME],
  );
  await database.query('DELETE FROM pairs WHERE id = ANY($1::uuid[])', [lost]);
}

/**
 * The files that nobody can see any more: this person's own, and those of deleted accounts that only the lost pairs
 * show.
 *
 * @param pairIds the pairs that are deleted together with this account
 */
async function filesLostWith(database: Database, userId: string, pairIds: string[]): Promise<string[]> {
  const lost = await database.query<{ id: string }>(
    'SELECT id FROM pair_states WHERE pair_id = ANY($1::uuid[])',
    [pairIds],
  );
  const files = await database.query<{ path: string; ownerId: string }>(
    `SELECT path, owner_id AS "ownerId" FROM media WHERE owner_id = $1
       OR (path = ANY($2::text[]) AND NOT EXISTS (SELECT FROM users WHERE id = owner_id))`,
    [userId, await filesIn(database, lost)],
  );
  // A picture passes from partner to partner, and each takes it along to the next one. So all states of people who are
  // connected by pairs are searched for it.
  const others = await database.query<{ id: string }>(
    `WITH RECURSIVE circle (person) AS (
       SELECT unnest($1::uuid[])
       UNION SELECT unnest(ARRAY[me_id, partner_id]) FROM circle JOIN pair_states ON person = me_id OR person = partner_id)
     SELECT DISTINCT id FROM circle JOIN pair_states ON person = me_id OR person = partner_id
     WHERE pair_id <> ALL($2::uuid[])`,
    [[userId, ...files.map(({ ownerId }) => ownerId)], pairIds],
  );
  const shown = new Set(await filesIn(database, others));
  return files.map(({ path }) => path).filter((path) => !shown.has(path));
}

async function filesIn(database: Database, states: { id: string }[]): Promise<string[]> {
  const rows = await database.query<{ path: string }>(
    `SELECT DISTINCT match[1] AS path FROM (
       SELECT content FROM state_fields WHERE state_id = ANY($1::uuid[])
       UNION ALL SELECT content FROM messages WHERE state_id = ANY($1::uuid[])
     ) texts, regexp_matches(content, 'brenta-file:remote/([A-Za-z0-9_./-]+)', 'g') match`,
    [states.map(({ id }) => id)],
  );
  return rows.map(({ path }) => path);
}

/** How long a phone can upload a file to the address that it got for it, in milliseconds. */
const UPLOAD_LIFETIME = 2 * 60 * 60_000;

/** How many files the storage removes in one request, at most. */
const AT_ONCE = 1000;

/**
 * Has the storage remove the files that are noted in `files_to_remove`. When the storage fails, they stay noted for the
 * next time. A file whose address is still open may arrive only after this, so it is removed once more when the address
 * has closed.
 *
 * @param userId only the files of this deleted account
 */
export async function removeFiles({ database, media, now }: Services, userId?: string): Promise<void> {
  for (;;) {
    const time = now();
    const rows = await database.query<{ path: string }>(
      `SELECT path FROM files_to_remove WHERE due_at <= $2 AND ($1::uuid IS NULL OR user_id = $1) LIMIT ${AT_ONCE}`,
      [userId ?? null, time],
    );
    if (rows.length === 0) return;
    const paths = rows.map(({ path }) => path);
    await media.remove(paths);
    await database.query('DELETE FROM files_to_remove WHERE path = ANY($1::text[]) AND open_until <= $2', [
      paths,
      time,
    ]);
    await database.query('UPDATE files_to_remove SET due_at = open_until WHERE path = ANY($1::text[])', [
      paths,
    ]);
  }
}
