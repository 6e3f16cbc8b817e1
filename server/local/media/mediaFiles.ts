import { randomUUID } from 'node:crypto';
import { mkdirSync } from 'node:fs';
import { mkdir, rename, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { serveStatic } from '@hono/node-server/serve-static';
import { Hono } from 'hono';
import { isShownInPlace } from '@/server/common/mediaTypes';
import type { Database, MediaStore } from '@/server/functions/services';
import type { Signers } from '@/server/local/signer';

export type MediaFiles = { routes: Hono; store: MediaStore };

export type MediaOptions = {
  folder: string;
  database: Database;
  signers: Signers;
  /** The server's address as the present caller knows it. */
  origin: () => string;
};

/**
 * Files on this machine. Their addresses work without signing in, so each holds a signature that only this
 * server can make. It never changes, since phones keep addresses.
 */
export function openMedia({ folder, database, signers, origin }: MediaOptions): MediaFiles {
  const { sign, isSigned } = signers('media');
  const finished = join(folder, 'finished');
  const arriving = join(folder, 'arriving');
  for (const path of [finished, arriving]) mkdirSync(path, { recursive: true });

  const routes = new Hono();
  const serve = serveStatic({
    root: finished,
    rewriteRequestPath: (path) => path.replace(/^\/media\/[^/]+/, ''),
  });
  routes.get('/:signature/:path{.+}', async (c, next) => {
    const { signature, path } = c.req.param();
    const [file] = isSigned(path, signature)
      ? await database.query<{ mime_type: string }>('SELECT mime_type FROM media WHERE path = $1', [path])
      : [];
    const response = file && (await serve(c, next));
    if (!response) return c.text('There is no such file', 404);
    for (const [name, value] of Object.entries(headersFor(file.mime_type))) response.headers.set(name, value);
    return response;
  });

  return {
    routes,
    store: {
      save: async (path, content) => {
        // Moved to its place when it is whole, so that nobody ever sees half a picture.
        const begun = join(arriving, randomUUID());
        await writeFile(begun, content);
        await mkdir(dirname(join(finished, path)), { recursive: true });
        await rename(begun, join(finished, path));
      },
      remove: async (paths) => {
        await Promise.all(paths.map((path) => rm(join(finished, path), { force: true })));
      },
      address: (path) => `${origin()}/media/${sign(path)}/${path}`,
    },
  };
}

function headersFor(mimeType: string): Record<string, string> {
  return {
    'Content-Type': mimeType,
    'Accept-Ranges': 'bytes',
    'Cache-Control': 'private, max-age=31536000, immutable',
    // People upload what they like, and it comes from the application's own address: nothing in it may run.
    'Content-Security-Policy': "sandbox; default-src 'none'; style-src 'unsafe-inline'",
    'X-Content-Type-Options': 'nosniff',
    'Content-Disposition': isShownInPlace(mimeType) ? 'inline' : 'attachment',
  };
}
