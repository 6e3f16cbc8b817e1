import { randomUUID } from 'node:crypto';
import { createWriteStream, mkdirSync } from 'node:fs';
import { mkdir, rename, rm } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { serveStatic } from '@hono/node-server/serve-static';
import { Hono } from 'hono';
import { servedType, UNKNOWN_TYPE } from '@/server/common/mediaTypes';
import { LARGEST_FILE } from '@/server/functions/operations/media';
import type { Database, MediaStore, Services } from '@/server/functions/services';
import type { Signers } from '@/server/local/signer';

export type MediaFiles = { routes: Hono; store: MediaStore };

export type MediaOptions = Pick<Services, 'now'> & {
  folder: string;
  database: Database;
  signers: Signers;
  /** The address by which the present request has reached the server. */
  origin: () => string;
};

/** Milliseconds for which a file is accepted at an address that `upload` has given out, as by Supabase Storage. */
const UPLOAD_LIFETIME = 2 * 60 * 60_000;

/**
 * Files on this machine. Their addresses work without signing in, so each holds a signature that only this
 * server can make. It never changes, since phones keep addresses.
 */
export function openMedia({ folder, database, signers, origin, now }: MediaOptions): MediaFiles {
  const { sign, isSigned } = signers('media');
  const uploads = signers('media upload');
  const finished = join(folder, 'finished');
  const arriving = join(folder, 'arriving');
  for (const path of [finished, arriving]) mkdirSync(path, { recursive: true });

  const routes = new Hono();
  const serve = serveStatic({
    root: finished,
    rewriteRequestPath: (path) => path.replace(/^\/media\/[^/]+/, ''),
  });
  routes.get('/:signature/:path{.+}', async (c) => {
    const { signature, path } = c.req.param();
    const [file] = isSigned(path, signature)
      ? await database.query<{ mime_type: string }>('SELECT mime_type FROM media WHERE path = $1', [path])
      : [];
    const response = file && (await serve(c, async () => {}));
    if (!response) return c.text('There is no such file', 404);
    for (const [name, value] of Object.entries(headersFor(file.mime_type))) response.headers.set(name, value);
    return response;
  });

  /** Writes a file. It is moved to its place when it is whole, so that nobody ever sees half a picture. */
  const keep = async (path: string, content: AsyncIterable<Uint8Array> | Iterable<Uint8Array>) => {
    const begun = join(arriving, randomUUID());
    try {
      await pipeline(content, createWriteStream(begun));
      await mkdir(dirname(join(finished, path)), { recursive: true });
      await rename(begun, join(finished, path));
    } catch (error) {
      await rm(begun, { force: true });
      throw error;
    }
  };

  // Refuses files as Supabase Storage does. A file has to come with the headers that `upload` has given for it.
  routes.put('/upload/:expires/:signature/:path{.+}', async (c) => {
    const { expires, signature, path } = c.req.param();
    const refuse = (error: string, statusCode: string) => c.json({ statusCode, error, message: error }, 400);
    const asked = `${expires} ${c.req.header('Content-Type')} ${path}`;
    if (!uploads.isSigned(asked, signature) || Number(expires) <= now()) return refuse('InvalidJWT', '400');
    // The row is gone when the sender has deleted their account meanwhile. Nothing of theirs may be stored then.
    const expected = await database.query('SELECT FROM media WHERE path = $1', [path]);
    if (expected.length === 0) return refuse('not_found', '404');
    try {
      await keep(path, upTo(LARGEST_FILE, c.req.raw.body));
      return c.json({ Key: `media/${path}` });
    } catch (error) {
      if (error instanceof TooLarge) return refuse('Payload too large', '413');
      if (c.req.raw.signal.aborted) return refuse('Aborted', '499');
      throw error;
    }
  });

  return {
    routes,
    store: {
      save: (path, content) => keep(path, [content]),
      upload: async (path, mimeType) => {
        const expires = now() + UPLOAD_LIFETIME;
        const type = servedType(mimeType);
        const signature = uploads.sign(`${expires} ${type} ${path}`);
        return {
          address: `${origin()}/media/upload/${expires}/${signature}/${path}`,
          headers: { 'Content-Type': type },
        };
      },
      remove: async (paths) => {
        await Promise.all(paths.map((path) => rm(join(finished, path), { force: true })));
      },
      address: (path) => `${origin()}/media/${sign(path)}/${path}`,
    },
  };
}

class TooLarge extends Error {}

async function* upTo(limit: number, content: ReadableStream<Uint8Array> | null) {
  let size = 0;
  for await (const chunk of content ?? []) {
    size += chunk.length;
    if (size > limit) throw new TooLarge();
    yield chunk;
  }
}

function headersFor(mimeType: string): Record<string, string> {
  const type = servedType(mimeType);
  return {
    'Content-Type': type,
    'Accept-Ranges': 'bytes',
    'Cache-Control': 'private, max-age=31536000, immutable',
    // People upload what they like, and it comes from the application's own address: nothing in it may run.
    'Content-Security-Policy': "sandbox; default-src 'none'; style-src 'unsafe-inline'",
    'X-Content-Type-Options': 'nosniff',
    'Content-Disposition': type === UNKNOWN_TYPE ? 'attachment' : 'inline',
  };
}
