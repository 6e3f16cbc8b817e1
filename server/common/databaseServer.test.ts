import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import type { DatabaseEngine } from './databaseEngine';
import { openDatabaseServer } from './databaseServer';

const message = (type: string, content: string) =>
  Buffer.from(`${type}\0\0\0${String.fromCharCode(content.length + 4)}${content}`);
const ready = message('Z', 'I');

/** Enough of PostgreSQL to let anybody in and agree to everything, until it is asked to refuse or to break. */
async function withServer(work: (engine: DatabaseEngine, connections: () => number) => Promise<void>) {
  let connections = 0;
  const server = createServer((socket) => {
    connections += 1;
    socket.once('data', () => {
      socket.write(Buffer.concat([message('R', '\0\0\0\0'), ready]));
      socket.on('data', (asked) => {
        if (asked.includes('BREAK') || asked.toString().startsWith('X')) socket.destroy();
        // Several statements may come at once.
        for (const statement of asked.toString().split('Q\0').slice(1)) {
          const isRefused = statement.includes('REFUSE');
          const answer = isRefused ? message('E', 'SERROR\0C23502\0MRefused\0\0') : message('C', 'OK\0');
          if (!socket.destroyed) socket.write(Buffer.concat([answer, ready]));
        }
      });
    });
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = server.address() as AddressInfo;
  const engine = openDatabaseServer(`postgres://test@127.0.0.1:${port}/test`);
  try {
    await work(engine, () => connections);
  } finally {
    await engine.close();
    server.close();
  }
}

test('a connection that breaks within a transaction fails that one, and no more', () =>
  withServer(async ({ transaction }) => {
    await expect(transaction(({ exec }) => exec('BREAK'))).rejects.toThrow(/connection/i);
    expect(await transaction(async () => 'goes on')).toBe('goes on');
  }));

test('whoever is refused, as when somebody else was first, tries again on the same connection', () =>
  withServer(async ({ transaction }, connections) => {
    await expect(transaction(({ exec }) => exec('REFUSE'))).rejects.toThrow('Refused');
    expect(await transaction(async () => 'goes on')).toBe('goes on');
    expect(connections()).toBe(1);
  }));
