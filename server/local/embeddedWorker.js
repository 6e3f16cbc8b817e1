// @ts-check
// The thread in which the embedded database works. Plain JavaScript, because threads start without the loader
// that reads TypeScript.
const { parentPort, workerData: folder } = require('node:worker_threads');
const { PGlite } = require('@electric-sql/pglite');

/**
 * @typedef {(
 *   | { kind: 'query', sql: string, values?: unknown[] }
 *   | { kind: 'exec', sql: string }
 *   | { kind: 'listen', channel: string }
 *   | { kind: 'close' }
 * )} EmbeddedTask
 *
 * The last form is no reply, but news for those who listen.
 * @typedef {{ id: number, rows: unknown[] } | { id: number, error: unknown } | { channel: string, payload: string }} EmbeddedReply
 */

const port = /** @type {import('node:worker_threads').MessagePort} */ (parentPort);
const opening = PGlite.create(folder);

port.on('message', async ({ id, task }) => {
  try {
    port.postMessage({ id, rows: await carryOut(await opening, task) });
  } catch (error) {
    port.postMessage({ id, error });
  }
});

/** @type {(database: PGlite, task: EmbeddedTask) => Promise<unknown[]>} */
async function carryOut(database, task) {
  switch (task.kind) {
    case 'query':
      return (await database.query(task.sql, task.values)).rows;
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
