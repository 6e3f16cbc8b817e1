import { randomUUID } from 'node:crypto';
import type { Database } from '@/server/functions/services';
import type { Received, Reply } from './receivers';

type Stored = { content: Buffer; type: string; cacheControl: string };
type Bucket = { file_size_limit: number | null; allowed_mime_types: string[] | null };

const refusal = (statusCode: number, error: string): Reply => [400, { statusCode: `${statusCode}`, error }];

/**
 * Stands in for the service's storage: what it takes, from whom, and as what it serves that. Goes by its sources,
 * `src/http/routes/object/`, `src/storage/uploader.ts` and `src/storage/renderer/renderer.ts` of supabase/storage.
 */
export function openStorage(database: Database, secretKey: string) {
  const files = new Map<string, Stored>();
  /** Where a token lets somebody put a file, and whether in place of another. */
  const places = new Map<string, { path: string; upsert: boolean }>();

  const keep = async (path: string, upsert: boolean, { headers, body }: Received): Promise<Reply> => {
    const [id] = path.split('/');
    const [bucket] = await database.query<Bucket>(
      'SELECT file_size_limit, allowed_mime_types FROM storage.buckets WHERE id = $1',
      [id],
    );
    const type = String(headers['content-type'] ?? 'application/octet-stream');
    if (!bucket) return refusal(404, 'Bucket not found');
    if (!(bucket.allowed_mime_types ?? [type]).includes(type)) return refusal(415, 'invalid_mime_type');
    if (body.length > (bucket.file_size_limit ?? Infinity)) return refusal(413, 'Payload too large');
    if (files.has(path) && !upsert) return refusal(409, 'Duplicate');
    const cacheControl = String(headers['cache-control'] ?? 'no-cache');
    files.set(path, { content: body, type, cacheControl });
    return [200, { Key: path }];
  };

  return async (request: Received): Promise<Reply> => {
    const { method, headers } = request;
    const url = new URL(request.path, 'http://storage');
    const [, action = '', path = ''] =
      /^\/storage\/v1\/object\/(upload\/sign\/|public\/|)(.+)$/.exec(url.pathname) ?? [];
    if (method === 'GET' && action === 'public/') {
      const file = files.get(path);
      if (!file) return refusal(404, 'Not found');
      const type = file.type.includes('text/html') ? 'text/plain' : file.type;
      return [200, file.content, { 'Content-Type': type, 'Cache-Control': file.cacheControl }];
    }
    if (method === 'PUT' && action === 'upload/sign/') {
      const place = places.get(url.searchParams.get('token') ?? '');
      return place?.path === path ? keep(path, place.upsert, request) : refusal(400, 'InvalidJWT');
    }
    if (headers.authorization !== `Bearer ${secretKey}`) return refusal(403, 'Unauthorized');
    const upsert = headers['x-upsert'] === 'true';
    if (method === 'POST' && action === 'upload/sign/') {
      const token = randomUUID();
      places.set(token, { path, upsert });
      return [200, { url: `/object/upload/sign/${path}?token=${token}`, token }];
    }
    if (method === 'POST') return keep(path, upsert, request);
    for (const name of request.body.prefixes) files.delete(`${path}/${name}`);
    return [200, []];
  };
}
