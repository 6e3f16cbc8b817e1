import { once } from 'node:events';
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';

const ONE_WAY = 30;

/** A mobile connection of so many Mbit/s, with 60 ms there and back. It counts the bytes that reach the phone. */
export async function startSlowLine(target: string, megabits: number) {
  const bytesAMillisecond = (megabits * 1_000_000) / 8 / 1000;
  const { port } = new URL(target);
  const sockets = new Set<Socket>();
  let received = 0;

  /** One direction of the line, up or down. All connections share its speed. */
  const direction = () => {
    let freeAt = 0;
    return (from: Socket, to: Socket) => {
      let arrived = Promise.resolve();
      sockets.add(from.setNoDelay());
      from.on('data', (chunk) => {
        freeAt = Math.max(freeAt, performance.now()) + chunk.length / bytesAMillisecond;
        const due = new Promise((resolve) => setTimeout(resolve, freeAt + ONE_WAY - performance.now()));
        arrived = Promise.all([arrived, due]).then(() => void to.write(chunk));
      });
      from.on('error', () => to.destroy());
      from.on('close', () => arrived.then(() => to.destroy()));
    };
  };
  const [up, down] = [direction(), direction()];
  const server = createServer((phone) => {
    const far = connect(Number(port), '127.0.0.1');
    far.on('data', ({ length }) => {
      received += length;
    });
    up(phone, far);
    down(far, phone);
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');

  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    /** The kilobytes that reach the phone during the work. */
    async weigh(work: () => Promise<unknown>): Promise<number> {
      const before = received;
      await work();
      return (received - before) / 1000;
    },
    close() {
      server.close();
      for (const socket of sockets) socket.destroy();
    },
  };
}
