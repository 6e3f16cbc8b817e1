import { once } from 'node:events';
import { createServer, type IncomingMessage, request, type ServerResponse } from 'node:http';
import { type AddressInfo, connect, type Socket } from 'node:net';
import { buffer } from 'node:stream/consumers';
import { setTimeout as pause } from 'node:timers/promises';

/**
 * What becomes of a request: it gets through, takes a second there and a second back, never arrives, is answered and the
 * answer is lost, arrives when the phone has given it up, or ends at a gateway in trouble.
 */
export type Fate = 'passes' | 'is slow' | 'is lost' | 'loses its answer' | 'arrives late' | 'is refused';

const SLOW = 1000;

/** A bad connection between a device and the server, web sockets included. */
export async function startProxy(target: string, fateOf: (path: string) => Fate) {
  const { hostname, port } = new URL(target);
  const sockets = new Set<Socket>();

  async function pass(incoming: IncomingMessage, outgoing: ServerResponse) {
    const fate = fateOf(incoming.url ?? '');
    if (fate === 'is lost') return outgoing.destroy();
    if (fate === 'is refused') return outgoing.writeHead(502).end();
    const { method, headers, url: path } = incoming;
    const late = fate === 'arrives late' ? await buffer(incoming) : undefined;
    if (late) outgoing.destroy();
    const travel = async () => (late || fate === 'is slow') && pause(SLOW);
    await travel();
    const forwarded = request({ hostname, port, method, headers, path }, async (answer) => {
      await travel();
      if (fate === 'passes' || fate === 'is slow') {
        outgoing.writeHead(answer.statusCode ?? 500, answer.headers);
        answer.pipe(outgoing);
      } else {
        for await (const _chunk of answer);
        outgoing.destroy();
      }
    });
    forwarded.on('error', () => outgoing.destroy());
    if (late) forwarded.end(late);
    else incoming.pipe(forwarded);
    return undefined;
  }

  const server = createServer((incoming, outgoing) => {
    pass(incoming, outgoing).catch(() => outgoing.destroy());
  });
  // It loses only what it is told to, and no request that meets the end of an idle connection.
  server.keepAliveTimeout = 0;
  server.on('connection', (socket) => {
    sockets.add(socket);
    socket.once('close', () => sockets.delete(socket));
  });
  server.on('upgrade', (incoming: IncomingMessage, socket: Socket, head: Buffer) => {
    if (!/^(?:passes|is slow)$/.test(fateOf(incoming.url ?? ''))) return socket.destroy();
    const lines = [`${incoming.method} ${incoming.url} HTTP/1.1`];
    for (let i = 0; i < incoming.rawHeaders.length; i += 2) {
      lines.push(`${incoming.rawHeaders[i]}: ${incoming.rawHeaders[i + 1]}`);
    }
    const forwarded = connect(Number(port), hostname, () => {
      forwarded.write(`${lines.join('\r\n')}\r\n\r\n`);
      forwarded.write(head);
      forwarded.pipe(socket).pipe(forwarded);
    });
    forwarded.on('error', () => socket.destroy());
    socket.on('error', () => forwarded.destroy());
    socket.on('close', () => forwarded.destroy());
    return undefined;
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');

  /** Breaks off whatever is under way. */
  const cut = () => {
    for (const socket of sockets) socket.destroy();
  };
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    cut,
    close() {
      server.close();
      cut();
    },
  };
}
