import { isBase64 } from '@/domain/base/base64';
import { isRemoteMedia } from '@/domain/base/remoteMedia';
import type { DeviceFiles } from '@/platform/files/filesTypes';

/** Has to be uploaded before anybody else can see it. */
export function isLocalMedia(address: string): boolean {
  return /^(?:file:\/\/|brenta-file:|data:(?:image|audio)\/)/.test(address) && !isRemoteMedia(address);
}

export type MediaContent = { base64: string; mimeType: string };

const UNKNOWN_TYPE = 'application/octet-stream';

/** What a data address holds. */
export function mediaData(address: string): MediaContent {
  const [head = '', type = ''] = /^data:([\s\S]*?);base64,/i.exec(address) ?? [];
  const base64 = address.slice(head.length).replace(/\s/g, '');
  const mimeType = type.trim() || UNKNOWN_TYPE;
  const wellFormed = /^[\w.+-]+\/[\w.+-]+(?:;.*)?$/.test(mimeType) && isBase64(base64);
  if (!head || !wellFormed) throw new Error('INVALID_MEDIA');
  return { base64, mimeType };
}

/** Where a file lies after the application was installed anew and its folder got another name. */
export function relocatedMediaUri(address: string, documents: string): string {
  const [, name] = /^file:\/\/.*\/Documents\/(brenta-(?:files|photos)\/[^/?#]+)$/.exec(address) ?? [];
  return name ? `${documents.replace(/\/$/, '')}/${name}` : address;
}

/**
 * The address at which a file of the application's own lies now. Notes, wishes and quotes carry addresses that
 * the partner's phone wrote, so any other file counts as missing: it would leave this phone unasked.
 */
export async function nativeMediaFile(files: DeviceFiles, address: string): Promise<string> {
  for (const place of [address, relocatedMediaUri(address, files.documents)]) {
    if (isOwnMedia(files, place) && (await files.exists(place))) return place;
  }
  throw new Error('LOCAL_MEDIA_MISSING');
}

/** In the cache, or in one of the folders for media. Beside those lies the database with everything private. */
function isOwnMedia({ cache, documents }: DeviceFiles, address: string): boolean {
  let path: string;
  try {
    path = decodeURIComponent(address);
  } catch {
    return false;
  }
  if (path.split('/').includes('..')) return false;
  return (
    path.startsWith(decodeURIComponent(cache)) || path.startsWith(`${decodeURIComponent(documents)}brenta-`)
  );
}

export async function readLocalMedia(files: DeviceFiles, address: string): Promise<MediaContent> {
  if (address.startsWith('data:')) return mediaData(address);
  return files.read(await nativeMediaFile(files, address));
}
