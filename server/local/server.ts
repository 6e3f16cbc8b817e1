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

/** Starts the back end and the pages of the application on one address. */
export async function startServer(settings: ServerSettings, pages: Pages): Promise<LocalServer> {
  const data = await openDataFolder(settings.dataFolder);
  const closing = [data.close];
  try {
    const backEnd = await openBackEnd(settings);
    closing.unshift(backEnd.close);

    const app = new Hono();
    app.get('/__brenta/health', (c) => c.json({ status: 'ok' }));
    app.route('/', backEnd.routes);
    app.route('/', pages.app);
    const server = createAdaptorServer({ fetch: app.fetch }) as Server;
    server.on('upgrade', (request: IncomingMessage, socket: Socket, head: Buffer) => {
      if (request.url?.startsWith('/realtime/v1/')) backEnd.upgrade(request, socket, head);
      else if (pages.upgrade) pages.upgrade(request, socket, head);
      else socket.destroy();
    });
    const disconnectAll = trackConnections(server);
    await listen(server, settings);
    closing.unshift(async () => {
      const closed = once(server, 'close');
      server.close();
      disconnectAll();
      await closed;
    });
    const { port } = server.address() as AddressInfo;
    return { url: `http://localhost:${port}`, close: () => closeAll(closing) };
  } catch (error) {
    await closeAll(closing);
    throw error;
  }
}

async function closeAll(closing: (() => Promise<void>)[]) {
  for (const close of closing) await close();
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

/** The server's own `closeAllConnections` leaves out those that have become web sockets. */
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
