import { keepActivityMedia } from '@/media/answers/keepActivityMedia';
import { files } from '@/platform/files/files';
import { uid } from '@/store/newIds';

/** Stores the picture of a drawing on the device, and returns it as a photo answer. */
export async function keepDrawing(base64: string): Promise<string> {
  const file = `${files.cache}activity-drawing-${uid()}.png`;
  const mimeType = 'image/png';
  await files.write(file, { base64, mimeType });
  try {
    return await keepActivityMedia(file, 'photo', mimeType);
  } finally {
    await files.remove(file).catch(() => {
      // A file left in the cache does no harm: the system empties the cache by itself.
    });
  }
}
