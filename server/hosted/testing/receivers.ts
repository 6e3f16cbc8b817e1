import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { buffer } from 'node:stream/consumers';

// biome-ignore lint/suspicious/noExplicitAny: tests look into many kinds of requests
export type Received = { method: string; path: string; headers: Record<string, unknown>; body: any };

/** A status with its content, which is JSON unless it is a file; "break" cuts the connection. */
export type Reply = [status: number, content: object, headers?: Record<string, string>] | 'break';
type Receiver = (request: Received) => Reply | Promise<Reply>;

/**
 * Stands for all that the functions call: sign-in, storage, the push service and Telegram.
 *
 * @param usual what answers until a test wants it otherwise
 */
export async function openReceivers(usual: Record<string, Receiver> = {}) {
  const received: Received[] = [];
  const receivers = new Map<string, Receiver>();
  const server = createServer(async (incoming, response) => {
    const { method = '', url: path = '', headers } = incoming;
    const content = await buffer(incoming);
    const body = headers['content-type'] === 'application/json' ? JSON.parse(String(content)) : content;
    const request = { method, path, headers, body };
    received.push(request);
    const [, receiver] =
      [...receivers, ...Object.entries(usual)].find(([start]) => path.startsWith(start)) ?? [];
    const reply = (await receiver?.(request)) ?? [200, {}];
    if (reply === 'break') return response.destroy();
    const [status, answer, more] = reply;
    response.writeHead(status, { Connection: 'close', ...more });
    return response.end(answer instanceof Buffer ? answer : JSON.stringify(answer));
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    /** Has the receiver answer the paths that begin with `start`. Paths without a receiver succeed. */
    on: (start: string, receiver: Receiver) => void receivers.set(start, receiver),
    at: (start: string) => received.filter(({ path }) => path.startsWith(start)),
    reset: () => {
      received.length = 0;
      receivers.clear();
    },
    close: () => {
      server.closeAllConnections();
      server.close();
    },
  };
}
