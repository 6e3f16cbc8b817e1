import { keepActivityMedia } from '@/media/answers/keepActivityMedia';
import { files } from '@/platform/files/files';
import { uid } from '@/store/newIds';

/** Keeps the picture of a drawing, and gives the photo answer that stands for it. */
export async function keepDrawing(base64: string): Promise<string> {
  const file = `${files.cache}activity-drawing-${uid()}.png`;
  const mimeType = 'image/png';
  await files.write(file, { base64, mimeType });
  try {
    return await keepActivityMedia(file, 'photo', mimeType);
  } finally {
    await files.remove(file).catch(() => {
      // The system empties its cache by itself.
    });
  }
}
