import { cloudMediaUri } from '@/cloud/media/deviceMedia';
import { nativeMediaFile } from '@/cloud/media/localMedia';
import type { ChatMessage } from '@/domain/records/dialogue';
import { drawingSvg } from '@/media/drawing/drawingSvg';
import { mediaSource } from '@/media/photos/mediaNames';
import { bundledFile } from '@/platform/files/bundledFiles';
import { fileSharing } from '@/platform/files/fileSharing';
import { files } from '@/platform/files/files';
import { uid } from '@/store/newIds';

/** The address of a new file in the cache. It is left there, because the other application may read it much later. */
const newFile = (extension: string) => `${files.cache}moment-${uid()}.${extension}`;

async function requireSharing() {
  if (!(await fileSharing.isAvailable())) throw new Error('Sharing unavailable');
}

/**
 * Hands a drawing or a photo to the other applications, as a file.
 *
 * @param fallback a photo that comes with the application, for a message that has none of its own
 */
export async function shareMomentMedia(
  { drawing, imageUri }: Pick<ChatMessage, 'drawing' | 'imageUri'>,
  fallback?: number,
): Promise<void> {
  if (drawing?.length) {
    await requireSharing();
    const [address, mimeType] = [newFile('svg'), 'image/svg+xml'];
    await files.write(address, { text: drawingSvg(drawing), mimeType });
    return fileSharing.share(address, { mimeType, title: 'Рисунок' });
  }

  const source = mediaSource(imageUri, cloudMediaUri) ?? (fallback && (await bundledFile(fallback)));
  if (!source) throw new Error('Missing photo');
  await requireSharing();
  // The address may come from the partner's phone, so it is checked that it leads to a photo and to no other file.
  if (source.startsWith('file:'))
    return fileSharing.share(await nativeMediaFile(files, source), { title: 'Фото' });

  const reply = await fetch(source);
  if (!reply.ok) throw new Error('Photo unavailable');
  const [address, mimeType] = [newFile('jpg'), reply.headers.get('content-type') ?? undefined];
  await files.write(address, {
    bytes: new Uint8Array(await reply.arrayBuffer()),
    mimeType: mimeType ?? 'image/jpeg',
  });
  return fileSharing.share(address, { mimeType, title: 'Фото' });
}
