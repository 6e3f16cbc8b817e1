import { File } from 'expo-file-system';

export type PictureSize = { width: number; height: number };

export type PictureEdit = {
  /** The part to take, in pixels. */
  crop?: PictureSize & { originX: number; originY: number };
  size?: PictureSize;
  type: 'image/jpeg' | 'image/png';
  /** From 0 to 1. */
  quality: number;
};

export type OpenPicture = PictureSize & {
  /** Saves the edited picture as a new file, and answers its address. The caller has to remove that file. */
  encode(edit: PictureEdit): Promise<string>;
};

/** Decodes a picture for `work`, and frees it afterwards, since it needs a lot of memory. */
export async function withPicture<T>(
  address: string,
  work: (picture: OpenPicture) => Promise<T>,
): Promise<T> {
  // Loaded only here, since most starts of the application edit no picture.
  const { ImageManipulator, SaveFormat } = await import('expo-image-manipulator');
  const context = ImageManipulator.manipulate(address);
  let image = await context.renderAsync();
  try {
    return await work({
      width: image.width,
      height: image.height,
      async encode({ crop, size, type, quality }) {
        if (crop || size) {
          image.release();
          if (crop) context.crop(crop);
          if (size) context.resize(size);
          image = await context.renderAsync();
        }
        const format = type === 'image/png' ? SaveFormat.PNG : SaveFormat.JPEG;
        return (await image.saveAsync({ format, compress: quality })).uri;
      },
    });
  } finally {
    image.release();
    context.release();
  }
}

export const fileBytes = (address: string) => new File(address).bytes();

/** In bytes. */
export async function fileSize(address: string): Promise<number> {
  return new File(address).size;
}
