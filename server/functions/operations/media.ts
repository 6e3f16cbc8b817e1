import { randomUUID } from 'node:crypto';
import { isBase64 } from '@/domain/base/base64';
import { isText } from '@/domain/base/shapes';
import { referenceTo } from '@/server/functions/mediaReferences';
import type { Operation } from '@/server/functions/operation';
import { Refusal } from '@/server/functions/refusal';
import type { Caller, Services } from '@/server/functions/services';
import { countTry } from '@/server/functions/tries';

const mediaType = /^\s*([\w.+-]{1,127}\/[\w.+-]{1,127})\s*(;.*)?$/;

/** File endings where the usual one isn't the second half of the type. */
const endings: Record<string, string> = {
  'audio/mp4': 'm4a',
  'audio/mpeg': 'mp3',
  'audio/x-m4a': 'm4a',
  'image/jpeg': 'jpg',
  'image/svg+xml': 'svg',
  'text/plain': 'txt',
};

/** In bytes. A little more than `LARGEST_FILE` in `attachmentRules.ts`, up to which people can choose files. */
export const LARGEST_FILE = 30 * 1024 * 1024;

/** How many files one account may upload in a day, whatever their size. Tests make it smaller. */
export const uploadLimit = { limit: 1000, period: 86_400_000 };

/** Keeps a file and answers the reference by which the pair's state can name it. */
export const media: Operation<'media'> = async ({ services, caller, body: { base64, mimeType } }) => {
  const type = readType(mimeType);
  if (!isText(base64) || !isBase64(base64)) throw new Refusal('INVALID_MEDIA');
  const content = Buffer.from(base64, 'base64');
  const path = await newFile(services, caller, type, content.length);
  await services.media.save(path, content, type);
  return { uri: referenceTo(path) };
};

/** Answers the reference of a file that is still to come, and where the phone sends it. */
export const mediaUpload: Operation<'media_upload'> = async ({
  services,
  caller,
  body: { mimeType, size },
}) => {
  const type = readType(mimeType);
  if (typeof size !== 'number' || !Number.isSafeInteger(size) || size < 1) throw new Refusal('INVALID_MEDIA');
  if (size > LARGEST_FILE) throw new Refusal('TOO_LARGE', 413);
  const path = await newFile(services, caller, type, size);
  return { uri: referenceTo(path), ...(await services.media.upload(path, type)) };
};

function readType(mimeType: unknown): string {
  const type = isText(mimeType) && mediaType.exec(mimeType)?.[1]?.toLowerCase();
  if (!type) throw new Refusal('INVALID_MEDIA');
  return type;
}

/**
 * Notes down a file before the storage gets it, so that the file is removed when its owner deletes their account.
 * Refuses it above `uploadLimit`, so that no stranger can fill the storage.
 */
async function newFile({ database, now }: Services, { id }: Caller, type: string, size: number) {
  const hasRoom = await countTry(database, `media:${id}`, { ...uploadLimit, now: now() });
  if (!hasRoom) throw new Refusal('TOO_MANY_UPLOADS', 429);
  const path = `${randomUUID()}.${endingOf(type)}`;
  const noted = await database.query(
    `INSERT INTO media (path, owner_id, mime_type, size, created_at)
     SELECT $1, id, $3, $4::bigint, $5::bigint FROM users WHERE id = $2 FOR KEY SHARE RETURNING path`,
    [path, id, type, size, now()],
  );
  if (noted.length === 0) throw new Refusal('UNAUTHORIZED', 401);
  return path;
}

function endingOf(type: string): string {
  const subtype = type.slice(type.indexOf('/') + 1);
  return endings[type] ?? (/^[a-z\d]{1,5}$/.test(subtype) ? subtype : 'bin');
}
