import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Database } from '@/server/functions/services';
import type { Connection, DatabaseEngine } from './databaseEngine';
import { openDatabaseServer } from './databaseServer';
import { openEmbedded } from './embeddedDatabase';

export type OpenDatabase = Database & { close: () => Promise<void> };

const MIGRATIONS = join(__dirname, '../functions/migrations');

/**
 * The server at `address`, or without one the embedded database in `folder`. Its tables are brought up to date
 * before anybody gets to see it.
 */
export async function openDatabase(folder: string, address?: string): Promise<OpenDatabase> {
  const engine = address ? openDatabaseServer(address) : openEmbedded(folder);
  try {
    await migrate(engine);
  } catch (error) {
    await engine.close().catch(() => {});
    throw error;
  }
  return {
    query: queryOn(engine.connection),
    transaction: (work) => engine.transaction((connection) => work(within(connection))),
    listen: engine.listen,
    close: engine.close,
  };
}

function queryOn(connection: Connection): Database['query'] {
  return async <Row>(sql: string, values?: unknown[]) => (await connection.query(sql, values)).rows as Row[];
}

/** The handle inside a transaction. Work that opens one of its own becomes part of this one. */
function within(connection: Connection): Database {
  const database: Database = {
    query: queryOn(connection),
    transaction: (work) => work(database),
    listen: () => Promise.reject(new Error('Listening begins outside a transaction')),
  };
  return database;
}

/** Runs the files that this database hasn't seen, in the order of their names. */
async function migrate({ transaction }: DatabaseEngine) {
  await transaction(async (connection) => {
    // Of several servers that start at once on one database, one does it and the others wait.
    await connection.exec('SELECT pg_advisory_xact_lock(726572)');
    await connection.exec('CREATE TABLE IF NOT EXISTS migrations (name text PRIMARY KEY)');
    const { rows } = await connection.query('SELECT name FROM migrations');
    const done = new Set((rows as { name: string }[]).map(({ name }) => name));
    const files = readdirSync(MIGRATIONS).filter((name) => name.endsWith('.sql') && !done.has(name));
    for (const name of files.sort()) {
      await connection.exec(readFileSync(join(MIGRATIONS, name), 'utf8'));
      await connection.query('INSERT INTO migrations (name) VALUES ($1)', [name]);
    }
  });
}
