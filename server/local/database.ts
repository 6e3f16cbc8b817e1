import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { type DatabaseEngine, databaseOn } from '@/server/common/databaseEngine';
import { openDatabaseServer } from '@/server/common/databaseServer';
import type { Database } from '@/server/functions/services';
import { openEmbedded } from './embeddedDatabase';

export type OpenDatabase = Database & { close: () => Promise<void> };

const MIGRATIONS = join(__dirname, '../functions/migrations');

/**
 * Opens the PostgreSQL server at `address`, or without an address the embedded database in `folder`, and brings its
 * tables up to date.
 */
export async function openDatabase(folder: string, address?: string): Promise<OpenDatabase> {
  const engine = address ? openDatabaseServer(address) : openEmbedded(folder);
  try {
    await migrate(engine);
  } catch (error) {
    await engine.close().catch(() => {});
    throw error;
  }
  return { ...databaseOn(engine), close: engine.close };
}

/** Runs the files that this database hasn't seen, in the order of their names. */
async function migrate({ transaction }: DatabaseEngine) {
  await transaction(async (connection) => {
    // A lock: when several servers start on one database, one brings it up to date and the others wait.
    await connection.exec('SELECT pg_advisory_xact_lock(726572)');
    await connection.exec('CREATE TABLE IF NOT EXISTS migrations (name text PRIMARY KEY)');
    const { rows } = await connection.query('SELECT name FROM migrations');
    // Files are compared by their numbers, since early databases have recorded `001_tables.sql` as `001.sql`.
    const numberOf = (name: string) => Number.parseInt(name, 10);
    const done = new Set((rows as { name: string }[]).map(({ name }) => numberOf(name)));
    const files = readdirSync(MIGRATIONS).filter(
      (name) => name.endsWith('.sql') && !done.has(numberOf(name)),
    );
    for (const name of files.sort()) {
      await connection.exec(readFileSync(join(MIGRATIONS, name), 'utf8'));
      await connection.query('INSERT INTO migrations (name) VALUES ($1)', [name]);
    }
  });
}
