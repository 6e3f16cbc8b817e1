/*
 * Checks what the state of pairs needs from the database: signals that follow a commit,
 * transactions that leave nothing behind when they fail, and revisions that let only one of two
 * rival changes through. The tests share one open database, so those that change a pair make a new
 * one first. The test that reopens the database must put it back into the shared variable, since
 * later tests and the final clean-up use it. The last table only reads migration files and needs
 * no database.
 */
import { createHash } from 'node:crypto';
import { readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { Outdated, raising, raisingQuietly, tellOutdated } from '@/server/functions/pairs/state/revisions';
import { newDataFolder } from '@/server/testing/newDataFolder';
import { type OpenDatabase, openDatabase } from './database';

let folder: string;
let database: OpenDatabase;
beforeAll(async () => {
  folder = await newDataFolder();
  database = await openDatabase(join(folder, 'database'), process.env.DATABASE_URL);
}, 60_000);
afterAll(async () => {
  await database.close();
  rmSync(folder, { recursive: true });
});

/** A pair without anybody in it, and how to count a change of it. */
async function newPair() {
  const id = crypto.randomUUID();
  const now = Date.now();
  await database.query('INSERT INTO pairs (id, state_id, created_at) VALUES ($1, $1, $2)', [id, now]);
  // The counter starts at the present time in milliseconds, which is too large for 32 bits.
  // Drivers often hand over such wide integers as text, and then the comparisons with `now + 1`
  // would fail.
  await database.query('INSERT INTO pair_revisions (pair_id, revision) VALUES ($1, $2)', [id, now]);
  const raise = 'UPDATE pair_revisions SET revision = revision + 1 WHERE pair_id = $1 RETURNING revision';
  return { id, now, raise };
}

test('a signal is heard once its transaction has ended well, with counters as numbers', async () => {
  const heard: string[] = [];
  // Listening begins before anything is raised, so that a signal sent too early would be caught as
  // well.
  const stop = await database.listen('realtime', (payload) => heard.push(payload));
  const { id, now, raise } = await newPair();

  const failed = database.transaction(async (db) => {
    // The inner transaction ends well, but the outer one fails and must undo it too. If this raise
    // stayed, the next one would answer `now + 2`.
    await db.transaction((inner) => inner.query(raise, [id]));
    throw new Error('after all');
  });
  await expect(failed).rejects.toThrow('after all');
  expect(await database.transaction((db) => db.query(raise, [id]))).toEqual([{ revision: now + 1 }]);

  while (heard.length === 0) await new Promise((resolve) => setTimeout(resolve, 10));
  await stop();
  // A signal from the failed transaction would also say `now + 1`. So it is the single entry, not
  // the number, that shows that nothing was sent for it.
  expect(heard.map((payload) => JSON.parse(payload))).toEqual([
    { table: 'pair_revisions', record: { pair_id: id, revision: now + 1 } },
  ]);
});

test('what a failed transaction was still busy with is not written after its end', async () => {
  const { id, now, raise } = await newPair();
  // The rejection ends the transaction while `SELECT 1` is still on its way, so the raise is asked
  // for only after the failure. If it were written on its own, the raise below would give `now +
  // 2`.
  const failed = database.transaction((db) =>
    Promise.all([db.query('SELECT 1').then(() => db.query(raise, [id])), Promise.reject(new Error('half'))]),
  );
  await expect(failed).rejects.toThrow('half');
  expect(await database.query(raise, [id])).toEqual([{ revision: now + 1 }]);
});

test.each([
  ['two changes that are told', raising, raising],
  ['a quiet one and then one that is told', raisingQuietly, raising],
  ['one that is told and then a quiet one', raising, raisingQuietly],
  ['two quiet ones', raisingQuietly, raisingQuietly],
])('of %s at once the second fails, with all that travels with it', async (_, first, second) => {
  const { id, now } = await newPair();
  // Travels with the second change. `members_revision` must still be 0 at the end, or half of a
  // refused change was kept.
  const trace = 'UPDATE pairs SET members_revision = 7 WHERE id = $1';
  let late: Promise<unknown> = Promise.resolve();
  await database.transaction(async (db) => {
    await db.query(...first(id, { from: now, to: now + 5 }));
    // Both changes start from `now`, so once the first has gone to `now + 5`, the second no longer
    // fits. Awaiting it in here could block for good, because it may itself be waiting for this
    // transaction to end.
    late = database.atOnce([second(id, { from: now, to: now + 9 }), [trace, [id]]]).catch(tellOutdated);
    // `late` can fail before the `expect` below looks at it, and Node would report a rejection
    // that nobody handles. This handler prevents that, and `late` itself still rejects.
    late.catch(() => {});
    // By now, a PostgreSQL server has begun `late`, which waits there for this transaction.
    await new Promise((resolve) => setTimeout(resolve, 50));
  });
  await expect(late).rejects.toThrow(Outdated);
  const found =
    'SELECT revision, members_revision FROM pairs JOIN pair_revisions ON pair_id = id WHERE id = $1';
  expect(await database.query(found, [id])).toEqual([{ revision: now + 5, members_revision: 0 }]);
});

test('a database that has recorded its first migration by the bare number still opens', async () => {
  await database.query("UPDATE migrations SET name = '001.sql' WHERE name LIKE '001%'");
  const { id } = await newPair();
  await database.close();
  database = await openDatabase(join(folder, 'database'), process.env.DATABASE_URL);
  expect(await database.query('SELECT id FROM pairs WHERE id = $1', [id])).toEqual([{ id }]);
}, 60_000);

/**
 * These migrations have been released. They have run in people's databases and don't run there again, so a change in
 * one of them would reach only new databases. It takes a new migration instead. Each release adds its own ones here.
 */
test.each([
  ['functions/migrations/001_tables.sql', 'c20dc9d9'],
  ['functions/migrations/003_parts.sql', '2486ea38'],
  ['functions/migrations/004_search.sql', 'f85f91d2'],
  ['functions/migrations/005_dialogue_length.sql', 'dd198f44'],
  ['functions/migrations/006_carrying_over.sql', '868493cc'],
  ['functions/migrations/007_pasts.sql', '4477c867'],
  ['functions/migrations/009_push_deliveries.sql', 'a8cb9003'],
  ['functions/migrations/010_many_couples.sql', '5d64f5b7'],
  ['functions/migrations/011_newly_met.sql', '8a0e2dde'],
  ['functions/migrations/012_forgetting.sql', '9afa556b'],
  ['functions/migrations/013_notices_to_send.sql', '8b5080c8'],
  ['functions/migrations/014_one_telegram.sql', '08033884'],
  ['functions/migrations/015_visitors.sql', 'c64ded33'],
  ['functions/migrations/016_left_at.sql', '505a8c07'],
  ['hosted/migrations/001_tables.sql', 'e3455baa'],
  ['hosted/migrations/002_sign_ups_and_uploads.sql', 'afbfa270'],
  ['hosted/migrations/007_pasts.sql', 'fc483948'],
  ['hosted/migrations/008_strangers_data.sql', '69706ff5'],
  ['hosted/migrations/010_many_couples.sql', 'a4a71e14'],
  ['hosted/migrations/012_forgetting.sql', '90d3c00f'],
  ['hosted/migrations/013_notices_to_send.sql', '214aca53'],
  ['hosted/migrations/014_one_telegram.sql', '976a3006'],
])('%s says what it said when it was released', (file, hash) => {
  // Comments and white space don't count, so a migration may be explained or indented anew:
  // `SELECT 1; -- one` becomes `SELECT1;`. Any other change alters the hash.
  const commands = readFileSync(join(__dirname, '..', file), 'utf8').replace(/--.*|\s+/g, '');
  expect(createHash('sha256').update(commands).digest('hex')).toMatch(new RegExp(`^${hash}`));
});
