import { openDatabaseServer } from '@/server/common/databaseServer';

/** An empty database on a PostgreSQL server, until it is removed: what other tests have left there changes nothing in it. */
export async function ownDatabase(serverAddress: string) {
  const { connection, close } = openDatabaseServer(serverAddress);
  const name = `test_${crypto.randomUUID().slice(0, 8)}`;
  await connection.exec(`CREATE DATABASE ${name}`);
  return {
    // One for tests has no certificate.
    address: Object.assign(new URL(serverAddress), { pathname: name, search: 'sslmode=disable' }).href,
    remove: async () => {
      await connection.exec(`DROP DATABASE ${name} WITH (FORCE)`);
      await close();
    },
  };
}
