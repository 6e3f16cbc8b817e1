import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';

/**
 * Milliseconds. All that is sent to the database within this time counts as one trip. Who waits for an answer sends
 * nothing, so the next question is another trip.
 */
const BURST = 100;

/** A proxy before a database. It counts how often somebody has to wait for an answer. */
export async function openCountedLine(address: string) {
  const target = new URL(address);
  const sockets = new Set<Socket>();
  let trips = 0;
  const server = createServer({ noDelay: true }, (near) => {
    const far = connect({ host: target.hostname, port: Number(target.port), noDelay: true });
    for (const socket of [near, far]) {
      sockets.add(socket);
      socket.on('error', () => {});
      socket.on('close', () => [near, far].map((each) => each.destroy()));
    }
    far.on('data', (chunk) => near.write(chunk));
    let asked: Buffer[] = [];
    near.on('data', (chunk) => {
      if (asked.push(chunk) > 1) return;
      setTimeout(() => {
        trips += 1;
        far.write(Buffer.concat(asked));
        asked = [];
      }, BURST);
    });
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  return {
    address: Object.assign(new URL(address), { host: `127.0.0.1:${port}` }).href,
    tripsOf: async (work: () => Promise<unknown>): Promise<number> => {
      const before = trips;
      await work();
      return trips - before;
    },
    close: () => {
      for (const socket of sockets) socket.destroy();
      server.close();
    },
  };
}
