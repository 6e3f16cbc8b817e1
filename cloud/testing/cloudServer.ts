import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';

export type Asked = { path: string; token?: string; body: Record<string, unknown> };
/** A status and a body. Nothing breaks the connection off. */
export type Answer = { status?: number; body?: unknown; headers?: Record<string, string> } | undefined;

/** A few lines in place of the hosted service, for tests of what goes over the wire and of what goes wrong there. */
export async function startCloudServer(answer: (asked: Asked) => Answer | Promise<Answer>) {
  const asked: Asked[] = [];
  const server = createServer(async (request, response) => {
    const question = await read(request);
    asked.push(question);
    write(response, await answer(question));
  });
  server.listen(0, '127.0.0.1');
  await once(server, 'listening');
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    /** Everything so far, in the order of arrival. */
    asked,
    async close() {
      server.closeAllConnections();
      server.close();
      await once(server, 'close');
    },
  };
}

async function read(request: IncomingMessage): Promise<Asked> {
  let text = '';
  for await (const chunk of request) text += chunk;
  const token = request.headers.authorization?.replace('Bearer ', '');
  return { path: request.url ?? '', token, body: JSON.parse(text || '{}') };
}

function write(response: ServerResponse, answer: Answer) {
  if (!answer) return response.destroy();
  const { status = 200, body = {}, headers } = answer;
  response.writeHead(status, { 'content-type': 'application/json', ...headers });
  response.end(typeof body === 'string' ? body : JSON.stringify(body));
}
