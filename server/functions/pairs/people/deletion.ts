import type { Account } from '@/server/functions/accounts';
import type { PairTurn } from '@/server/functions/pairs/pairTurn';
import type { Database, Services } from '@/server/functions/services';
import { leavePair } from './leaving';
import { pastsLostWith } from './pasts';
import { deleteStrandedEntries } from './strandedEntries';

/**
 * Deletes a person with all that is theirs alone. What a partner still has stays, with the pictures in it. The files that
 * nobody can see any more are noted down: the storage removes them afterwards, however often it takes.
 *
 * @param turn with a state that nobody else goes on with
 */
export async function deleteAccount(
  services: Services,
  database: Database,
  { id: userId }: Account,
  turn: PairTurn | null,
): Promise<void> {
  if (turn) await leavePair(services, database, turn);
  const lost = (await pastsLostWith(database, userId)).map(({ id }) => id);
  await deleteStrandedEntries(database, userId, lost, services.now());
  // From now on nobody notes down another file of theirs.
  await database.query('DELETE FROM users WHERE id = $1', [userId]);
  const paths = await filesLostWith(database, userId, lost);

  await database.query(
    `WITH lost AS (DELETE FROM media WHERE path = ANY($1::text[]) RETURNING path, created_at)
     INSERT INTO files_to_remove (path, user_id, open_until) SELECT path, $2, created_at + $3::bigint FROM lost`,
    [paths, userId, UPLOAD_LIFETIME],
  );
  await database.query('DELETE FROM pairs WHERE id = ANY($1::uuid[])', [lost]);
}

/** Their own files and those that others have left to them, unless somebody else shows them. */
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
  // Pictures pass between partners, into private notes too, and each takes them along into the next pair.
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

/** How long the storage takes a file at the address that it has given for it. */
const UPLOAD_LIFETIME = 2 * 60 * 60_000;

/** As many as the storage removes in one request. */
const AT_ONCE = 1000;

/**
 * Has the storage remove what deleted accounts have left there. What fails stays noted down, and so does a file that may
 * still arrive: it is removed once more when its address takes none any longer.
 *
 * @param userId for the files of one account only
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
