// @ts-check
// The thread in which the embedded database works. Plain JavaScript, because threads start without the loader
// that reads TypeScript.
const { parentPort, workerData: folder } = require('node:worker_threads');
const { PGlite, protocol } = require('@electric-sql/pglite');

/**
 * @typedef {(
 *   | { kind: 'query', sql: string, values?: unknown[] }
 *   | { kind: 'exec', sql: string }
 *   | { kind: 'listen', channel: string }
 *   | { kind: 'close' }
 * )} EmbeddedTask
 *
 * The last form is no reply, but news for those who listen.
 * @typedef {{ id: number, rows: unknown[] } | { id: number, error: unknown, details?: { code?: string, table?: string } } | { channel: string, payload: string }} EmbeddedReply
 *
 * @typedef {{ name: string, types: number[], fields: { name: string, dataTypeID: number }[] }} Statement
 */

const port = /** @type {import('node:worker_threads').MessagePort} */ (parentPort);
const opening = PGlite.create(folder);

/** Tasks may come before earlier ones are answered. They are carried out in order. */
let turn = Promise.resolve();
port.on('message', ({ id, task }) => {
  turn = turn.then(async () => {
    try {
      port.postMessage({ id, rows: await carryOut(await opening, task) });
    } catch (error) {
      // An error's own properties are lost on the way to another thread.
      const { code, table } = Object(error);
      port.postMessage({ id, error, details: { code, table } });
    }
  });
});

/** @type {(database: PGlite, task: EmbeddedTask) => Promise<unknown[]>} */
async function carryOut(database, task) {
  switch (task.kind) {
    case 'query':
      return query(database, task.sql, task.values ?? []);
    case 'exec':
      await database.exec(task.sql);
      return [];
    case 'listen':
      await database.listen(task.channel, (payload) => {
        port.postMessage({ channel: task.channel, payload });
      });
      return [];
    case 'close':
      await database.close();
      return [];
  }
}

/**
 * The server's prepared statements: the database reads and plans each of them once. The ordinary way does that anew
 * every time, which takes several times as long as the work itself.
 * @type {Map<string, Statement>}
 */
const statements = new Map();
const { serialize } = protocol;

/** @type {(database: PGlite, sql: string, values: unknown[]) => Promise<unknown[]>} */
async function query(database, sql, values) {
  const { name, types, fields } = statements.get(sql) ?? (await prepare(database, sql));
  const texts = types.map((type, place) => {
    const value = values[place];
    if (value === null || value === undefined) return null;
    return (database.serializers[type] ?? String)(value);
  });
  const replies = await converse(database, [
    serialize.bind({ statement: name, values: texts }),
    serialize.execute(),
  ]);
  return replies
    .filter((reply) => reply.name === 'dataRow')
    .map(({ fields: cells }) => {
      const values = fields.map(({ dataTypeID: type }, place) => {
        const text = cells[place];
        return text === null ? null : (database.parsers[type]?.(text, type) ?? text);
      });
      return Object.fromEntries(fields.map((field, place) => [field.name, values[place]]));
    });
}

/** @type {(database: PGlite, sql: string) => Promise<Statement>} */
async function prepare(database, sql) {
  const name = `statement_${statements.size}`;
  const replies = await converse(database, [
    serialize.parse({ name, text: sql }),
    serialize.describe({ type: 'S', name }),
  ]);
  const statement = {
    name,
    types: replies.find((reply) => reply.name === 'parameterDescription').dataTypeIDs,
    fields: replies.find((reply) => reply.name === 'rowDescription')?.fields ?? [],
  };
  statements.set(sql, statement);
  return statement;
}

/** @type {(database: PGlite, messages: Uint8Array[]) => Promise<any[]>} */
const converse = (database, messages) =>
  database.execProtocolStream(Buffer.concat([...messages, serialize.sync()]));
