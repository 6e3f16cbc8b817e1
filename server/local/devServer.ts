import { connect } from 'node:net';
import { Hono } from 'hono';
import { proxy } from 'hono/proxy';
import type { Pages } from './server';

/** Passes on what the back end doesn't answer itself to the application's development server. */
export function devServer(port: number): Pages {
  const app = new Hono();
  app.all('*', async (c) => {
    const { pathname, search } = new URL(c.req.url);
    try {
      return await proxy(`http://localhost:${port}${pathname}${search}`, { raw: c.req.raw });
    } catch {
      return c.text('The development server does not answer. Its log says why.', 502);
    }
  });
  return {
    app,
    // Fast refresh speaks over web sockets. They pass through untouched, the opening request first.
    upgrade: (request, socket, head) => {
      const target = connect(port, 'localhost', () => {
        const lines = [`${request.method} ${request.url} HTTP/1.1`];
        for (let i = 0; i < request.rawHeaders.length; i += 2) {
          lines.push(`${request.rawHeaders[i]}: ${request.rawHeaders[i + 1]}`);
        }
        target.write(`${lines.join('\r\n')}\r\n\r\n`);
        target.write(head);
        target.pipe(socket).pipe(target);
      });
      target.on('error', () => socket.destroy());
      socket.on('error', () => target.destroy());
      socket.on('close', () => target.destroy());
    },
  };
}
