import { once } from 'node:events';
import { readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { hostedMigrations } from '@/scripts/hostedProject';
import { databaseOn } from '@/server/common/databaseEngine';
import { openDatabaseServer } from '@/server/common/databaseServer';
import type { Database } from '@/server/functions/services';
import { newDataFolder } from '@/server/testing/newDataFolder';
import { ownDatabase } from '@/server/testing/ownDatabase';

/** Signs the certificate of the embedded database. A PostgreSQL server for tests has none. */
export const rootCertificate = readFileSync(join(__dirname, 'rootCertificate.pem'), 'utf8');

export type ProjectDatabase = Database & {
  address: string;
  /** Asks in one of the project's roles, as this user. */
  as: (role: string, userId: string | null) => Database['query'];
  /** Writes a user down as the service's sign-in does: first the address, then that it is theirs. */
  signUp: (email?: string, details?: object) => Promise<string>;
  close: () => Promise<void>;
};

/** The database of a hosted project after our migrations, at an address that other processes reach. */
export async function openProjectDatabase(): Promise<ProjectDatabase> {
  const { address, remove } = await (process.env.DATABASE_URL
    ? ownDatabase(process.env.DATABASE_URL)
    : embedded());
  const engine = openDatabaseServer(address, { rootCertificate });
  await engine.connection.exec(readFileSync(join(__dirname, 'platform.sql'), 'utf8'));
  for (const { sql } of hostedMigrations()) await engine.connection.exec(sql);
  const database = databaseOn(engine);

  const as: ProjectDatabase['as'] = (role, userId) => (sql, values) =>
    database.transaction(async (db) => {
      await db.query(
        `SELECT set_config('role', $1, true), set_config('request.jwt.claims', $2, true),
           set_config('search_path', '', true)`,
        [role, JSON.stringify({ sub: userId })],
      );
      return db.query(sql, values);
    });

  return {
    ...database,
    address,
    as,
    signUp: async (email = `${crypto.randomUUID()}@example.com`, details = {}) => {
      const id = crypto.randomUUID();
      const ask = as('supabase_auth_admin', null);
      await ask('INSERT INTO auth.users (id, email) VALUES ($1, $2)', [id, email]);
      await ask('UPDATE auth.users SET email_confirmed_at = now() WHERE id = $1', [id]);
      await ask('UPDATE auth.users SET raw_app_meta_data = $2 WHERE id = $1', [id, JSON.stringify(details)]);
      return id;
    },
    close: async () => {
      await engine.close();
      await remove();
    },
  };
}

async function embedded() {
  // A copied data folder is quicker than a new database. `platform.sql` removes its tables.
  const folder = await newDataFolder();
  const thread = new Worker(join(__dirname, 'poolerWorker.js'), {
    workerData: join(folder, 'database'),
    execArgv: [],
  });
  const [{ port }] = await once(thread, 'message');
  return {
    address: `postgres://postgres@127.0.0.1:${port}/postgres`,
    remove: async () => {
      await thread.terminate();
      rmSync(folder, { recursive: true });
    },
  };
}
