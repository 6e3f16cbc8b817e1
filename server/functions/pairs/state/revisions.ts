import type { Database, Statement } from '@/server/functions/services';

/**
 * The revision of a pair is its optimistic lock: whoever writes names the revision that they have read, and begins anew
 * if the pair has another one by then.
 *
 * Phones drop whatever has a lower revision than they know, for good. So these numbers must never fall, and they follow
 * the clock: even a database that was brought back from an older copy goes on with higher ones.
 */

/** Somebody else has changed the pair since it was read: the work begins again with what is there now. */
export class Outdated extends Error {}

/**
 * Whether work has to begin again: the pair has changed meanwhile, or two transactions have waited for each other, and
 * the database has ended this one.
 */
export const isOutdated = (error: unknown): boolean =>
  error instanceof Outdated || Object(error).code === DEADLOCK;

/** Tries again when somebody else has changed the pair at the same moment. */
export async function untilUpToDate(work: () => Promise<void>): Promise<void> {
  for (;;) {
    try {
      return await work();
    } catch (error) {
      if (!isOutdated(error)) throw error;
    }
  }
}

/** Until this transaction has ended, others who want to change the pair have to wait. */
export const holdPair = (database: Database, pairId: string) =>
  database.query('SELECT FROM pair_revisions WHERE pair_id = $1 FOR UPDATE', [pairId]);

/** The next revision is the present time in milliseconds since 1970, but always higher than the last one. */
export const nextRevision = (revision: number, now: number): number => Math.max(revision + 1, now);

type Step = { from: number; to: number };

/** Counts one more change of the pair and has its phones ask for it. */
export async function raiseRevision(database: Database, pairId: string, step: Step): Promise<void> {
  await database.query(...raising(pairId, step)).catch(tellOutdated);
}

/** The same for a pair whose state was read, so that `changeState` writes under the new revision. */
export async function raiseStored(
  database: Database,
  pairId: string,
  stored: { revision: number },
  now: number,
): Promise<void> {
  const to = nextRevision(stored.revision, now);
  await raiseRevision(database, pairId, { from: stored.revision, to });
  stored.revision = to;
}

/**
 * Raises the revision of a pair by compare-and-set. If somebody else was first, it sets NULL, which the column doesn't
 * take: so it fails, and undoes everything in the same transaction.
 */
export const raising = (pairId: string, { from, to }: Step): Statement => [
  `WITH raised AS (UPDATE pair_revisions SET revision = $3 WHERE pair_id = $1 AND revision = $2 RETURNING revision)
   INSERT INTO pair_revisions SELECT $1, NULL WHERE NOT EXISTS (SELECT FROM raised)`,
  [pairId, from, to],
];

/** The same without telling the phones: they hear only of updated rows, so this one is deleted and inserted anew. */
export const raisingQuietly = (pairId: string, { from, to }: Step): Statement => [
  `WITH gone AS (DELETE FROM pair_revisions WHERE pair_id = $1 AND revision = $2 RETURNING revision)
   INSERT INTO pair_revisions SELECT $1, CASE WHEN EXISTS (SELECT FROM gone) THEN $3::bigint END`,
  [pairId, from, to],
];

/**
 * Fails like `raising` if the pair has changed meanwhile, but doesn't raise its revision. It is for transactions that
 * leave the pair's state as it is.
 */
export const holding = (pairId: string, revision: number): Statement => [
  `INSERT INTO pair_revisions SELECT $1, NULL
   WHERE NOT EXISTS (SELECT FROM pair_revisions WHERE pair_id = $1 AND revision = $2 FOR UPDATE)`,
  [pairId, revision],
];

export function tellOutdated(error: unknown): never {
  // The database refuses to store something for a user who has deleted their account meanwhile.
  const isOrphaned = Object(error).code === WITHOUT_OWNER;
  throw isOrphaned || isRefusal(error, NOT_NULL, 'pair_revisions') ? new Outdated() : error;
}

const NOT_NULL = '23502';
const WITHOUT_OWNER = '23503';
const DEADLOCK = '40P01';
export const NOT_UNIQUE = '23505';

/** Whether the database has refused a row of this table with this error code, such as `NOT_UNIQUE`. */
export function isRefusal(error: unknown, code: string, table: string): boolean {
  const refused = Object(error);
  return refused.code === code && refused.table === table;
}

/** Has this person's phones drop what they show and begin anew, since the person is in another pair now. */
export async function signalPerson(database: Database, userId: string, now: number): Promise<void> {
  await database.query(
    'UPDATE account_pair_signals SET revision = greatest(revision + 1, $2) WHERE user_id = $1',
    [userId, now],
  );
}

/**
 * Raises all revisions to the present time when the server starts: in a restored copy of the database they may be lower
 * than those that phones know. No phone is connected yet, so none is signalled (`brenta.quiet`).
 */
export async function catchUpWithClock(database: Database, now: number): Promise<void> {
  await database.transaction(async (db) => {
    await db.query("SELECT set_config('brenta.quiet', 'on', true)");
    await db.query('UPDATE pair_revisions SET revision = $1 WHERE revision < $1', [now]);
    await db.query('UPDATE account_pair_signals SET revision = $1 WHERE revision < $1', [now]);
  });
}
