import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import {
  allAtOnce,
  type Connection,
  type DatabaseEngine,
  inTransaction,
  takingTurns,
} from '@/server/common/databaseEngine';
import type { EmbeddedReply, EmbeddedTask } from './embeddedWorker';

type Waiting = { resolve: (reply: { rows: unknown[] }) => void; reject: (error: unknown) => void };

/**
 * PostgreSQL in a thread of this process, so that requests are read and answered while it works. What it has
 * confirmed survives any end of the process, but not a power cut: for that it takes a PostgreSQL server
 * (`databaseUrl`).
 */
export function openEmbedded(folder: string): DatabaseEngine {
  const thread = new Worker(join(__dirname, 'embeddedWorker.js'), { workerData: folder, execArgv: [] });
  const waiting = new Map<number, Waiting>();
  const listeners = new Map<string, Set<(payload: string) => void>>();
  let lost: Error | null = null;
  let last = 0;

  thread.on('message', (reply: EmbeddedReply) => {
    if ('channel' in reply) {
      for (const heard of listeners.get(reply.channel) ?? []) heard(reply.payload);
      return;
    }
    const asked = waiting.get(reply.id);
    waiting.delete(reply.id);
    if ('error' in reply) asked?.reject(Object.assign(Object(reply.error), reply.details));
    else asked?.resolve(reply);
  });
  const lose = (error: Error) => {
    lost ??= error;
    for (const { reject } of waiting.values()) reject(lost);
    waiting.clear();
  };
  thread.on('error', lose);
  thread.on('exit', () => lose(new Error('The embedded database has ended')));

  const ask = (task: EmbeddedTask) =>
    new Promise<{ rows: unknown[] }>((resolve, reject) => {
      if (lost) return reject(lost);
      last += 1;
      waiting.set(last, { resolve, reject });
      thread.postMessage({ id: last, task });
    });

  // The embedded database has only one connection. A transaction has it alone until its end.
  const inTurn = takingTurns();
  const connection: Connection = {
    query: (sql, values) => ask({ kind: 'query', sql, values }),
    exec: (sql) => ask({ kind: 'exec', sql }),
  };

  return {
    connection: {
      query: (sql, values) => inTurn(() => connection.query(sql, values)),
      exec: (sql) => inTurn(() => connection.exec(sql)),
    },
    transaction: (work) => inTurn(() => inTransaction(connection, work)),
    atOnce: (statements) => inTurn(() => allAtOnce(connection, statements)),
    listen: async (channel, heard) => {
      const others = listeners.get(channel);
      if (others) {
        others.add(heard);
      } else {
        listeners.set(channel, new Set([heard]));
        await inTurn(() => ask({ kind: 'listen', channel }));
      }
      return async () => {
        listeners.get(channel)?.delete(heard);
      };
    },
    close: async () => {
      await inTurn(() => ask({ kind: 'close' }));
      await thread.terminate();
    },
  };
}
