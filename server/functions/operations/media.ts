import { randomUUID } from 'node:crypto';
import { isBase64 } from '@/domain/base/base64';
import { isText } from '@/domain/base/shapes';
import { callerAccount } from '@/server/functions/accounts';
import { referenceTo } from '@/server/functions/mediaReferences';
import type { Operation } from '@/server/functions/operation';
import { Refusal } from '@/server/functions/refusal';

const mediaType = /^\s*([\w.+-]{1,127}\/[\w.+-]{1,127})\s*(;.*)?$/;

/** Where the usual ending is not the name of the type. */
const endings: Record<string, string> = {
  'audio/mp4': 'm4a',
  'audio/mpeg': 'mp3',
  'audio/x-m4a': 'm4a',
  'image/jpeg': 'jpg',
  'image/svg+xml': 'svg',
  'text/plain': 'txt',
};

/** Keeps a file and answers the reference by which the pair's state can name it. */
export const media: Operation = async ({ services, caller, body: { base64, mimeType } }) => {
  const { database, media: store, now } = services;
  const type = isText(mimeType) && mediaType.exec(mimeType)?.[1]?.toLowerCase();
  if (!type || !isText(base64) || !isBase64(base64)) throw new Refusal('INVALID_MEDIA');
  await callerAccount(database, caller.id, now());

  const content = Buffer.from(base64, 'base64');
  const path = `${randomUUID()}.${endingOf(type)}`;
  await store.save(path, content, type);
  await database.query(
    'INSERT INTO media (path, owner_id, mime_type, size, created_at) VALUES ($1, $2, $3, $4, $5)',
    [path, caller.id, type, content.length, now()],
  );
  return { uri: referenceTo(path) };
};

function endingOf(type: string): string {
  const subtype = type.slice(type.indexOf('/') + 1);
  return endings[type] ?? (/^[a-z\d]{1,5}$/.test(subtype) ? subtype : 'bin');
}
