import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { Outdated, raising, raisingQuietly, tellOutdated } from '@/server/functions/pairs/revisions';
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
  await database.query('INSERT INTO pair_revisions (pair_id, revision) VALUES ($1, $2)', [id, now]);
  const raise = 'UPDATE pair_revisions SET revision = revision + 1 WHERE pair_id = $1 RETURNING revision';
  return { id, now, raise };
}

test('a signal is heard once its transaction has ended well, with counters as numbers', async () => {
  const heard: string[] = [];
  const stop = await database.listen('realtime', (payload) => heard.push(payload));
  const { id, now, raise } = await newPair();

  const failed = database.transaction(async (db) => {
    await db.transaction((inner) => inner.query(raise, [id]));
    throw new Error('after all');
  });
  await expect(failed).rejects.toThrow('after all');
  expect(await database.transaction((db) => db.query(raise, [id]))).toEqual([{ revision: now + 1 }]);

  while (heard.length === 0) await new Promise((resolve) => setTimeout(resolve, 10));
  await stop();
  expect(heard.map((payload) => JSON.parse(payload))).toEqual([
    { table: 'pair_revisions', record: { pair_id: id, revision: now + 1 } },
  ]);
});

test('what a failed transaction was still busy with is not written after its end', async () => {
  const { id, now, raise } = await newPair();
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
  const trace = 'UPDATE pairs SET members_revision = 7 WHERE id = $1';
  let late: Promise<unknown> = Promise.resolve();
  await database.transaction(async (db) => {
    await db.query(...first(id, { from: now, to: now + 5 }));
    late = database.atOnce([second(id, { from: now, to: now + 9 }), [trace, [id]]]).catch(tellOutdated);
    late.catch(() => {});
    // A server of its own has it wait for this one by now.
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
