import { isBase64 } from '@/domain/base/base64';
import { isRemoteMedia } from '@/domain/base/remoteMedia';
import type { DeviceFiles } from '@/platform/files/filesTypes';

/** Whether an address is that of a file on this device, which has to be uploaded before the partner can see it. */
export function isLocalMedia(address: string): boolean {
  return /^(?:file:\/\/|brenta-file:|data:(?:image|audio)\/)/.test(address) && !isRemoteMedia(address);
}

export type MediaContent = { base64: string; mimeType: string };

const UNKNOWN_TYPE = 'application/octet-stream';

/** The content of a "data:" address. */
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
 * The address at which one of the application's own files lies now. Any other file counts as missing. Otherwise an
 * address in a note from the partner's phone could make this phone upload a private file.
 */
export async function nativeMediaFile(files: DeviceFiles, address: string): Promise<string> {
  for (const place of [address, relocatedMediaUri(address, files.documents)]) {
    if (isOwnMedia(files, place) && (await files.exists(place))) return place;
  }
  throw new Error('LOCAL_MEDIA_MISSING');
}

/**
 * Whether a file lies in the cache or in one of the application's media folders. Its other files, such as the database,
 * are private.
 */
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
