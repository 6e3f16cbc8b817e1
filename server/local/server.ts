import { once } from 'node:events';
import type { IncomingMessage, Server } from 'node:http';
import type { AddressInfo, Socket } from 'node:net';
import { createAdaptorServer } from '@hono/node-server';
import { Hono } from 'hono';
import { openBackEnd } from './backEnd';
import { openDataFolder } from './dataFolder';
import { Problem } from './problem';
import type { ServerSettings } from './settings';

export type LocalServer = { url: string; close: () => Promise<void> };

/** Where the application itself comes from: the built files, or the development server. */
export type Pages = {
  app: Hono;
  /** Takes over the connections that ask for a web socket. */
  upgrade?: (request: IncomingMessage, socket: Socket, head: Buffer) => void;
};

/**
 * Milliseconds for which an idle connection stays open. By default node closes it after five seconds, and a request
 * that is sent at that very moment gets lost. So the browser or phone should be the one that closes it.
 */
const KEEP_ALIVE = 5 * 60_000;

/** Starts the back end and the pages of the application on one address. */
export async function startServer(settings: ServerSettings, pages: Pages): Promise<LocalServer> {
  const data = await openDataFolder(settings.dataFolder);
  const closing = [data.close];
  const close = async () => {
    for (const each of closing) await each();
  };
  try {
    // The port comes first, so that a taken one is noticed before a database is made. Requests that come before the
    // back end is ready wait for `app`.
    let open = (_: Hono) => {};
    const app = new Promise<Hono>((resolve) => {
      open = resolve;
    });
    const server = createAdaptorServer({
      fetch: async (request, env) => (await app).fetch(request, env),
    }) as Server;
    server.keepAliveTimeout = KEEP_ALIVE;
    // An upload over a slow connection may take longer than the five minutes that node allows for a request.
    server.requestTimeout = 0;
    const disconnectAll = trackConnections(server);
    await listen(server, settings);
    closing.unshift(async () => {
      const closed = once(server, 'close');
      server.close();
      disconnectAll();
      await closed;
    });

    const backEnd = await openBackEnd(settings);
    closing.splice(1, 0, backEnd.close);
    server.on('upgrade', (request: IncomingMessage, socket: Socket, head: Buffer) => {
      if (request.url?.startsWith('/realtime/v1/')) backEnd.upgrade(request, socket, head);
      else if (pages.upgrade) pages.upgrade(request, socket, head);
      else socket.destroy();
    });
    const routes = new Hono();
    routes.get('/__brenta/health', (c) => c.json({ status: 'ok' }));
    routes.route('/', backEnd.routes);
    routes.route('/', pages.app);
    open(routes);

    const { port } = server.address() as AddressInfo;
    return { url: `http://localhost:${port}`, close };
  } catch (error) {
    await close();
    throw error;
  }
}

async function listen(server: Server, { port, host }: ServerSettings) {
  server.listen(port, host);
  try {
    await once(server, 'listening');
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException;
    if (code === 'EADDRINUSE') {
      throw new Problem(`Port ${port} is taken: end the program that uses it, or set PORT to another one.`);
    }
    if (code === 'EACCES')
      throw new Problem(`There is no right to use port ${port}: set PORT to one above 1023.`);
    throw new Problem(`The server cannot listen on ${host}:${port}: ${message}.`);
  }
}

/**
 * Answers the function that ends all connections. The server's own `closeAllConnections` leaves out those that have
 * become web sockets.
 */
function trackConnections(server: Server): () => void {
  const open = new Set<Socket>();
  server.on('connection', (socket) => {
    open.add(socket);
    socket.once('close', () => open.delete(socket));
  });
  return () => {
    for (const socket of open) socket.destroy();
  };
}
