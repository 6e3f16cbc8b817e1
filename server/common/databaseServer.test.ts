import { once } from 'node:events';
import { type AddressInfo, createServer } from 'node:net';
import { openDatabaseServer } from './databaseServer';

const message = (type: string, content: string) =>
  Buffer.from(`${type}\0\0\0${String.fromCharCode(content.length + 4)}${content}`);
const ready = message('Z', 'I');

test('a connection that breaks within a transaction fails that one, and no more', async () => {
  // Enough of PostgreSQL to let anybody in and agree to everything, until it is asked to break.
  const server = createServer((socket) => {
    socket.once('data', () => {
      socket.write(Buffer.concat([message('R', '\0\0\0\0'), ready]));
      socket.on('data', (asked) => {
        if (asked.includes('BREAK') || asked.toString().startsWith('X')) socket.destroy();
        else socket.write(Buffer.concat([message('C', 'OK\0'), ready]));
      });
    });
  }).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const engine = openDatabaseServer(
    `postgres://test@127.0.0.1:${(server.address() as AddressInfo).port}/test`,
  );
  try {
    await expect(engine.transaction(({ exec }) => exec('BREAK'))).rejects.toThrow(/connection/i);
    expect(await engine.transaction(async () => 'goes on')).toBe('goes on');
  } finally {
    await engine.close();
    server.close();
  }
});
