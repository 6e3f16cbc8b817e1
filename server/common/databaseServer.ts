import { Client, type CustomTypesConfig, DatabaseError, Pool, type PoolClient, types } from 'pg';
import { allAtOnce, type Connection, type DatabaseEngine, inTransaction } from './databaseEngine';

type Options = {
  connections?: number;
  /** The authority (CA) that signs for the server. With it, everything travels encrypted, and only to that server. */
  rootCertificate?: string;
};

/**
 * A machine that vanishes in the middle of a transaction leaves it open, and everybody who wants the same rows would
 * wait for hours. So such a transaction is ended after 15 s, and the others wait 20 s for its rows. A transaction that
 * works needs less than a tenth of these times. They are set in each transaction, since a pooler may lose the settings
 * of a connection.
 */
const patience = `
  SET LOCAL idle_in_transaction_session_timeout = '15s';
  SET LOCAL lock_timeout = '20s';
  SET LOCAL statement_timeout = '60s'`;

/** Opens a pool of connections to the PostgreSQL server at this address. */
export function openDatabaseServer(
  address: string,
  { connections = 20, rootCertificate }: Options = {},
): DatabaseEngine {
  const ssl = rootCertificate ? { ca: rootCertificate } : undefined;
  // Pipelining: a statement is sent without waiting for the answers to earlier ones.
  const settings = { connectionString: address, ssl, types: { getTypeParser }, pipeline: true };
  const pool = new Pool({ ...settings, max: connections });
  // Without a listener, an error of an idle connection would end the process. The pool replaces the connection by
  // itself.
  pool.on('error', () => {});
  // The pool doesn't hear the errors of a connection that is lent out. The queries on it fail, and that is enough.
  pool.on('connect', (client) => client.on('error', () => {}));
  const listeners = new Set<() => Promise<void>>();
  const lend = async <Result>(work: (connection: Connection) => Promise<Result>): Promise<Result> => {
    const client = await pool.connect();
    try {
      const result = await work(connectionOf(client));
      client.release();
      return result;
    } catch (error) {
      // When the database itself has refused something, the transaction has been rolled back by now. After any other
      // error nobody knows what state the connection is in, so it is closed instead of going back to the pool.
      client.release(!(error instanceof DatabaseError));
      throw error;
    }
  };
  return {
    connection: connectionOf(pool),
    transaction: (work) => lend((client) => inTransaction(client, work, patience)),
    atOnce: (statements) => lend((client) => allAtOnce(client, statements, patience)),
    listen: async (channel, heard, missed) => {
      const stop = await listenOn(() => new Client(settings), channel, heard, missed);
      listeners.add(stop);
      return async () => {
        listeners.delete(stop);
        await stop();
      };
    },
    close: async () => {
      await Promise.all([...listeners].map((stop) => stop()));
      await pool.end();
    },
  };
}

const connectionOf = (client: Pool | PoolClient): Connection => ({
  query: (sql, values) => client.query(sql, values),
  exec: (sql) => client.query(sql),
});

/** Keeps a connection of its own open for one channel. When it breaks, the next one is tried every second. */
async function listenOn(
  open: () => Client,
  channel: string,
  heard: (payload: string) => void,
  missed?: () => void,
): Promise<() => Promise<void>> {
  let client: Client;
  let retry: ReturnType<typeof setTimeout> | undefined;
  let stopped = false;
  const begin = async () => {
    client = open();
    client.on('notification', ({ payload }) => heard(payload ?? ''));
    client.on('error', () => {});
    await client.connect();
    await client.query(`LISTEN ${client.escapeIdentifier(channel)}`);
    client.once('end', beginAgain);
  };
  const beginAgain = () => {
    if (stopped) return;
    retry = setTimeout(() => begin().then(missed, beginAgain), 1000);
  };
  await begin();
  return async () => {
    stopped = true;
    clearTimeout(retry);
    await client.end();
  };
}

/**
 * By default, the driver returns 64-bit integers as texts, since a number can't hold all of them. Ours are counters and
 * times, which a number can hold.
 */
const getTypeParser: CustomTypesConfig['getTypeParser'] = (id, format) =>
  id === types.builtins.INT8 ? Number : types.getTypeParser(id, format);
