import { randomUuid } from '@/platform/running/randomUuid';
import { fileDisplay, files } from './files';
import type { OpenPicture, PictureEdit } from './pictures';

export type { OpenPicture, PictureEdit };

async function contentOf(address: string): Promise<Blob> {
  return (await fetch(await fileDisplay.findShownAddress(address))).blob();
}

export async function withPicture<T>(
  address: string,
  work: (picture: OpenPicture) => Promise<T>,
): Promise<T> {
  const image = await createImageBitmap(await contentOf(address));
  const { width, height } = image;
  try {
    return await work({ width, height, encode: (edit) => encode(image, edit) });
  } finally {
    image.close();
  }
}

async function encode(image: ImageBitmap, { crop, size, type, quality }: PictureEdit): Promise<string> {
  const { originX, originY, width, height } = crop ?? { originX: 0, originY: 0, ...sizeOf(image) };
  const canvas = new OffscreenCanvas(size?.width ?? width, size?.height ?? height);
  const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D;
  context.imageSmoothingQuality = 'high';
  context.drawImage(image, originX, originY, width, height, 0, 0, canvas.width, canvas.height);

  const made = URL.createObjectURL(await canvas.convertToBlob({ type, quality }));
  const address = `${files.cache}pictures/${randomUuid()}.${type === 'image/png' ? 'png' : 'jpg'}`;
  await files.copy(made, address);
  URL.revokeObjectURL(made);
  return address;
}

const sizeOf = ({ width, height }: ImageBitmap) => ({ width, height });

export const fileBytes = async (address: string) =>
  new Uint8Array(await (await contentOf(address)).arrayBuffer());

export async function fileSize(address: string): Promise<number> {
  return (await contentOf(address)).size;
}
