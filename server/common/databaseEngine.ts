import type { Database, Statement } from '@/server/functions/services';

/** Carries out statements: a single connection to the database, or a pool of them. */
export type Connection = {
  query: (sql: string, values?: unknown[]) => Promise<{ rows: unknown[] }>;
  /** Takes several statements in one text, but no values. */
  exec: (sql: string) => Promise<unknown>;
};

/** What the embedded database and a PostgreSQL server at an address have in common. */
export type DatabaseEngine = {
  connection: Connection;
  transaction: <Result>(work: (connection: Connection) => Promise<Result>) => Promise<Result>;
  atOnce: (statements: Statement[]) => Promise<unknown[][]>;
  listen: Database['listen'];
  close: () => Promise<void>;
};

/** The database in the form in which the server functions use it. */
export function databaseOn(engine: DatabaseEngine): Database {
  return {
    query: queryOn(engine.connection),
    transaction: (work) => engine.transaction((connection) => work(within(connection))),
    atOnce: engine.atOnce,
    listen: engine.listen,
  };
}

function queryOn(connection: Connection): Database['query'] {
  return async <Row>(sql: string, values?: unknown[]) => (await connection.query(sql, values)).rows as Row[];
}

/**
 * The database inside a transaction. If the work there begins a transaction of its own, that becomes part of this one.
 */
function within(connection: Connection): Database {
  const database: Database = {
    query: queryOn(connection),
    transaction: (work) => work(database),
    atOnce: (statements) => Promise.all(statements.map(([sql, values]) => database.query(sql, values))),
    listen: () => Promise.reject(new Error('Listening begins outside a transaction')),
  };
  return database;
}

/** A queue: the function that this answers begins each piece of work when the one before has ended, failed or not. */
export function takingTurns() {
  let turn: Promise<unknown> = Promise.resolve();
  return <Result>(work: () => Promise<Result>): Promise<Result> => {
    const result = turn.then(work);
    turn = result.catch(() => {});
    return result;
  };
}

/**
 * Wraps the work in a transaction of this connection, which nobody else may use meanwhile.
 *
 * @param settings statements that hold for this transaction alone
 */
export async function inTransaction<Result>(
  connection: Connection,
  work: (connection: Connection) => Promise<Result>,
  settings = '',
): Promise<Result> {
  // When one part of the work fails, others may still be running. What they write after the rollback would stay.
  let over = false;
  const untilTheEnd =
    <Asked extends unknown[], Answer>(ask: (...asked: Asked) => Promise<Answer>) =>
    async (...asked: Asked) => {
      if (over) throw new Error('The transaction has ended');
      return ask(...asked);
    };
  const within = { query: untilTheEnd(connection.query), exec: untilTheEnd(connection.exec) };

  // Statements are carried out in the order in which they come, so the work can begin right away.
  const begun = connection.exec(`BEGIN;${settings}`);
  try {
    const [result] = await Promise.all([work(within), begun]);
    over = true;
    await connection.exec('COMMIT');
    return result;
  } catch (error) {
    over = true;
    await connection.exec('ROLLBACK');
    throw error;
  }
}

/**
 * A pipelined transaction: all statements are sent without waiting for an answer. After one that fails, the database
 * refuses the others and rolls back.
 */
export async function allAtOnce(
  connection: Connection,
  statements: Statement[],
  settings = '',
): Promise<unknown[][]> {
  const asked = [
    connection.exec(`BEGIN;${settings}`),
    ...statements.map(([sql, values]) => connection.query(sql, values)),
    connection.exec('COMMIT'),
  ];
  // Nobody else may use the connection before all have been answered.
  await Promise.allSettled(asked);
  const answers = await Promise.all(asked);
  return answers.slice(1, -1).map((answer) => (answer as { rows: unknown[] }).rows);
}
