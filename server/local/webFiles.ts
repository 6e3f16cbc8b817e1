import { existsSync, mkdirSync } from 'node:fs';
import { extname, join } from 'node:path';
import { serveStatic } from '@hono/node-server/serve-static';
import { Hono } from 'hono';
import { compress } from 'hono/compress';
import { html } from 'hono/html';
import { standInPage } from './standInPage';

/** The built web application. It has one page, which every address without a file of its own opens. */
export function webFiles(folder: string): Hono {
  mkdirSync(folder, { recursive: true }); // The server may start before the first build has ended.
  const files = new Hono();
  files.use(compress());

  files.use(async (c, next) => {
    if (existsSync(join(folder, 'index.html'))) return next();
    const waiting = standInPage('Kerno собирается', html`<p>Это около минуты. Страница откроется сама.</p>`);
    return c.html(waiting, 503, { Refresh: '2', 'Retry-After': '2', 'Cache-Control': 'no-store' });
  });

  files.use(
    serveStatic({
      root: folder,
      precompressed: true,
      onFound: (path, c) => {
        // Names with a hash never change their content; everything else is asked for anew.
        const hashed = /[.-][0-9a-f]{32}\./.test(path);
        c.header('Cache-Control', hashed ? 'public, max-age=31536000, immutable' : 'no-cache');
      },
    }),
  );

  const page = serveStatic({
    root: folder,
    path: 'index.html',
    onFound: (_, c) => c.header('Cache-Control', 'no-cache'),
  });
  // A missing script must not be answered with a page: the browser would report a syntax error.
  files.get('*', (c, next) => (extname(c.req.path) ? next() : page(c, next)));
  return files;
}
