import type { Database } from '../functions/services';

/** One conversation with the database. */
export type Connection = {
  query: (sql: string, values?: unknown[]) => Promise<{ rows: unknown[] }>;
  /** Takes several statements in one text, but no values. */
  exec: (sql: string) => Promise<unknown>;
};

/** What the embedded database and a server of its own have in common. */
export type DatabaseEngine = {
  connection: Connection;
  transaction: <Result>(work: (connection: Connection) => Promise<Result>) => Promise<Result>;
  listen: Database['listen'];
  close: () => Promise<void>;
};

/** Wraps the work in a transaction of this connection, which nobody else may use meanwhile. */
export async function inTransaction<Result>(
  connection: Connection,
  work: (connection: Connection) => Promise<Result>,
): Promise<Result> {
  // Statements are carried out in the order in which they come, so the work can begin right away.
  const begun = connection.exec('BEGIN');
  try {
    const [result] = await Promise.all([work(connection), begun]);
    await connection.exec('COMMIT');
    return result;
  } catch (error) {
    await connection.exec('ROLLBACK');
    throw error;
  }
}
