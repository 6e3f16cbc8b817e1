import type { DeviceFiles } from '@/platform/files/filesTypes';
import type { OpenPicture, PictureEdit, PictureSize } from '@/platform/files/pictures';
import { uid } from '@/store/newIds';
import { bareOfMetadata } from './bareOfMetadata';
import { photoMime } from './mediaNames';

export const PHOTO_MAX_EDGE = 2048;
export const PHOTO_JPEG_QUALITY = 0.86;
/** A JPEG of at most so many bytes isn't made smaller, unless it is too wide or too high. */
export const PHOTO_SMALL_BYTES = 512 * 1024;

/** These may be animated, or grow when they are encoded anew. Up to `MOVING_MAX_BYTES` they keep their pixels. */
const untouched = new Set(['image/gif', 'image/webp', 'image/apng']);
const MOVING_MAX_BYTES = 5 * 1024 * 1024;

/** An animation is too large. Nothing here can make it smaller, and a slow connection would need minutes for it. */
class TooHeavy extends Error {}

/** Whether the person has refused a permission. Up to Android 9 the camera also needs the phone's storage. */
const isRefused = (error: unknown) =>
  error instanceof Error && 'code' in error && error.code === 'ERR_USER_REJECTED_PERMISSIONS';

/** What to tell somebody when a photo couldn't be taken, picked or saved. */
export function photoProblem(error: unknown, usual: string): string {
  if (error instanceof TooHeavy) return 'Эта анимация слишком тяжёлая. Выбери другую, до 5 МБ.';
  if (isRefused(error)) return 'Разреши Kerno доступ к камере и памяти в настройках телефона.';
  return usual;
}

const encodingOf = (type: string): PictureEdit => ({
  type: type === 'image/png' ? type : 'image/jpeg',
  quality: PHOTO_JPEG_QUALITY,
});

export function photoSize(width: number, height: number): PictureSize {
  const valid = (edge: number) => Number.isFinite(edge) && edge > 0;
  if (!valid(width) || !valid(height)) throw new Error('Invalid photo dimensions');
  const scale = Math.min(1, PHOTO_MAX_EDGE / Math.max(width, height));
  const scaled = (edge: number) => Math.max(1, Math.round(edge * scale));
  return { width: scaled(width), height: scaled(height) };
}

export type PhotoServices = {
  files: Pick<DeviceFiles, 'documents' | 'move' | 'write' | 'remove'>;
  withPicture<T>(address: string, work: (picture: OpenPicture) => Promise<T>): Promise<T>;
  fileSize(address: string): Promise<number>;
  fileBytes(address: string): Promise<Uint8Array<ArrayBuffer>>;
};

type Photo = { uri: string; mimeType?: string };

/** Copies photos to `files.documents`, one after another: each needs a lot of memory while it is open. */
export function createPhotoKeeper({ files, withPicture, fileSize, fileBytes }: PhotoServices) {
  let last: Promise<unknown> = Promise.resolve();

  async function keep({ uri, mimeType }: Photo): Promise<string> {
    const type = mimeType || photoMime(uri);
    const light = untouched.has(type) && (await fileSize(uri)) <= MOVING_MAX_BYTES;
    if (!light && (type === 'image/gif' || type === 'image/apng')) throw new TooHeavy();
    const smaller = await shrink(uri, type, light);
    const bare = smaller ? undefined : bareOfMetadata(await fileBytes(uri));
    // Nobody gets to know where a photo was taken: if its metadata can't be cut out, it is encoded anew without them.
    const made = bare
      ? null
      : (smaller ?? (await withPicture(uri, ({ encode }) => encode(encodingOf(type)))));
    try {
      const kept = `${files.documents}brenta-photos/${uid()}${extensionOf(made ?? uri, type)}`;
      if (bare) await files.write(kept, { bytes: bare, mimeType: type });
      if (made) await files.move(made, kept);
      return kept;
    } finally {
      if (made) await files.remove(made);
    }
  }

  /** A new file with the photo as it is to be kept, or null when its pixels can stay as they are. */
  function shrink(uri: string, type: string, light: boolean): Promise<string | null> {
    // A light picture is opened as well, although it keeps its pixels: a file that can't be opened is no photo.
    return withPicture(uri, async (picture) => {
      if (light) return null;
      const size = photoSize(picture.width, picture.height);
      const scales = size.width !== picture.width || size.height !== picture.height;
      const isJpeg = type === 'image/jpeg';
      const bytes = isJpeg ? await fileSize(uri).catch(() => 0) : 0;
      if (!scales && bytes <= PHOTO_SMALL_BYTES && (isJpeg || type === 'image/png')) return null;

      const encoded = await picture.encode({ ...encodingOf(type), size: scales ? size : undefined });
      if (scales || !isJpeg || (await fileSize(encoded)) < bytes) return encoded;
      await files.remove(encoded);
      return null;
    });
  }

  /** Saves a copy of a photo, and gives its address. The photo itself stays where it is. */
  return function keepPhoto(photo: Photo): Promise<string> {
    const kept = last.then(() => keep(photo));
    last = kept.catch(() => {});
    return kept;
  };
}

/**
 * The extension of the kept file. It is needed, since later only the file's name tells of what type the photo is. A
 * photo that was picked in a browser has no name of its own, only a type.
 */
function extensionOf(address: string, type: string): string {
  const [extension] = /\.[a-z\d]+$/i.exec(address.replace(/[?#].*/, '')) ?? [];
  if (extension) return extension;
  return /^image\/(?:png|gif|webp)$/.test(type) ? `.${type.slice('image/'.length)}` : '.jpg';
}
